/** The standing demo meeting: anyone can enter it at any time. Its hyphen keeps hosts from taking the number. */
export const demoEventNumber = "try-vimo";
