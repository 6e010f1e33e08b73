import type { BackgroundAnswer, BackgroundOrder } from "./background-effect.ts";
import { BackgroundPainter } from "./background-painter.ts";
import { PersonFinder } from "./person-finder.ts";

const painter = new BackgroundPainter();

addEventListener("message", ({ data: { effect, streams } }: MessageEvent<BackgroundOrder>) => {
  painter.setEffect(effect);
  if (streams) void run(streams).catch((error: unknown) => answer({ failure: String(error) }));
});

async function run({ camera, processed }: NonNullable<BackgroundOrder["streams"]>) {
  const finder = await PersonFinder.load();
  answer({ started: true });
  const changed = new TransformStream<VideoFrame, VideoFrame>({
    transform(frame, controller) {
      try {
        controller.enqueue(painter.paint(frame, (picture) => finder.find(picture)));
      } finally {
        frame.close();
      }
    },
  });
  await camera.pipeThrough(changed).pipeTo(processed);
  close();
}

function answer(message: BackgroundAnswer) {
  postMessage(message);
}
