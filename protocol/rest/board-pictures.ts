/**
 * A form with the texts of `placeInRoom`, and after them a picture as `file`. The reply carries `success` and `name`.
 */
export const boardUploadPath = "/event/uploadWhiteboardImg";
/** Where pictures are, each under its name. Whoever was told the name may fetch it until the event ends. */
export const boardPicturePath = "/event/whiteboardImg";
