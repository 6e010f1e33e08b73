/*
 * Tests question media through the HTTP calls of a test backend. The first test follows one
 * picture slot through refused uploads, storing, replacing and removal, and checks that flags and
 * downloads agree with it. The second holds an event again and checks that its questions, pictures
 * and polls are copied for the same owner and not for somebody else. Helpers create an event with
 * one question, upload a file and download one.
 */
import { expect, it } from "vitest";
import { testBackend } from "../testing.ts";

const backend = testBackend();

/**
 * The signature with which a PNG begins, followed by zeros: 8 + 5000 = 5008 bytes. That is enough
 * for checks that go by the first bytes, though no viewer could draw it.
 */
const png = Buffer.concat([Buffer.from("89504e470d0a1a0a", "hex"), Buffer.alloc(5000)]);

/**
 * The record claims a picture for option A although none is uploaded. The first test relies on
 * this to show that flags come from the stored files and not from what the page sent.
 */
async function questionOf(token: string) {
  const event = await backend.createEvent({ isTriviaMode: true }, token);
  const texts = { questionText: "Which one?", optionA: "This", optionB: "That", correctOption: "A", time: 5000 };
  const questionBank = {
    eventId: event.eventNumber,
    triviaType: "normal",
    isOptionAImageAvailable: true,
    ...texts,
  };
  const stored = await backend.call("/trivia/submitNewQuestion", { questionBank }, token);
  return { event, ...(stored["questionBank"] as { questionId: string }) };
}

/**
 * Sends the form as a page does, where durations that don't apply arrive as the text "null". The
 * file name always ends in `.png`, so a refusal must come from the slot and the content.
 */
function send(token: string, questionId: string, slot: string, file: Uint8Array<ArrayBuffer>) {
  const form = new FormData();
  const texts = { questionId, imagebasedon: slot, starttimeduration: "null", endtimeduration: "null" };
  for (const [name, text] of Object.entries(texts)) form.set(name, text);
  form.set("file", new Blob([file]), "picture.png");
  return backend.call("/trivia/uploadImg", form, token);
}

const get = async (token: string, questionId: string, imageBasedOn: string) => {
  const headers = { authorization: token };
  const body = JSON.stringify({ questionId, imageBasedOn });
  // Uses `fetch` directly, as the answer is a file whose type and size are to be compared, not a
  // JSON record.
  const answer = await fetch(`${backend.url()}/trivia/getImageByQuestionId`, { method: "POST", headers, body });
  return {
    status: answer.status,
    type: answer.headers.get("content-type"),
    size: (await answer.arrayBuffer()).byteLength,
  };
};

it("keeps a question's pictures for its host, one in each place, until they are removed or the question goes", async () => {
  const [hanna, ana] = [await backend.signUp("hanna@vimo.test"), await backend.signUp("ana@vimo.test")];
  const { questionId, event } = await questionOf(hanna);
  const listed = async () =>
    (await backend.call(`/trivia/getQuestionByIdByType/${event.eventNumber}/normal`, undefined, hanna))["questionBank"];
  // The claim made in `questionOf` has been overruled, as no file is there yet.
  expect(await listed()).toMatchObject([{ isOptionAImageAvailable: false }]);
  // Ana is logged in but doesn't own the event. She gets a 404, which doesn't tell her that the
  // question exists.
  expect(await send(ana, questionId, "optionA", png)).toMatchObject({ status: 404 });
  expect(await send(hanna, questionId, "optionA", Buffer.from("no picture at all"))).toMatchObject({
    error: "Use a JPG, PNG, WebP or BMP picture",
  });
  // The same PNG that a picture slot accepts is refused in the video slot, so the kind depends on
  // the slot.
  expect(await send(hanna, questionId, "questionTextVideo", png)).toMatchObject({ error: "Use an MP4 or WebM video" });
  expect(await send(hanna, questionId, "optionA", png)).toMatchObject({ status: 200 });
  // A second upload to the same slot has twice the length, so the size of the download shows which
  // of the two files is kept: 2 × 5008 = 10016 bytes.
  expect(await send(hanna, questionId, "optionA", Buffer.concat([png, png]))).toMatchObject({ status: 200 });
  expect(await listed()).toMatchObject([{ isOptionAImageAvailable: true, isQuestionImageAvailable: false }]);
  expect(await get(hanna, questionId, "optionA")).toEqual({ status: 200, type: "image/png", size: 2 * png.length });
  expect(await get(ana, questionId, "optionA")).toMatchObject({ status: 404 });

  // A null `img` is what asks for the slot to be cleared.
  const gone = {
    img: null,
    imagebasedon: "optionA",
    imagefilename: null,
    starttimeduration: null,
    endtimeduration: null,
  };
  await backend.call("/trivia/updateImage", { questionId, questionImage: [gone] }, hanna);
  expect(await get(hanna, questionId, "optionA")).toMatchObject({ status: 404 });
});

it("brings an event's questions with their pictures, and its polls, along when it is held again", async () => {
  const { call } = backend;
  const [hanna, ana] = [await backend.signUp("hanna@vimo.test"), await backend.signUp("ana@vimo.test")];
  const { event: former, questionId } = await questionOf(hanna);
  await send(hanna, questionId, "optionA", png);
  const poll = { eventId: former.eventNumber, questionText: "Again?", optionA: "Yes", optionB: "No" };
  await call("/poll/createPollDetail", { pollQuestionBank: poll }, hanna);

  type Questions = { questionId: string; questionText: string }[];
  const quizOf = async ({ eventNumber }: { eventNumber: string }, token = hanna) => ({
    questions: (await call(`/trivia/getQuestionByIdByType/${eventNumber}/normal`, undefined, token))["questionBank"],
    polls: (await call(`/poll/getPollDetail/${eventNumber}`, undefined, token))["pollQuestionBank"] as object[],
  });
  // Passing the id of an earlier event holds that event again.
  const next = await backend.createEvent({ eventId: former.eventId }, hanna);
  const { questions, polls } = await quizOf(next);
  expect(questions).toMatchObject([{ questionText: "Which one?", isOptionAImageAvailable: true }]);
  expect(polls).toMatchObject([{ questionText: "Again?" }]);
  const [copy] = questions as Questions;
  // Deleting the copied question, and then the whole new event, must leave the former event's poll
  // and picture alone. This would fail if the copy shared its files with the original.
  await call("/trivia/deleteQuestionBank", { questionId: copy?.questionId }, hanna);
  await call("/event/deleteEventById", { eventId: next.eventId }, hanna);
  expect((await quizOf(former)).polls).toHaveLength(1);
  expect(await get(hanna, questionId, "optionA")).toMatchObject({ status: 200 });

  // Knowing the id of an event isn't enough to get its questions: for another owner the new event
  // starts out empty.
  const stranger = await backend.createEvent({ eventId: former.eventId }, ana);
  expect(await quizOf(stranger, ana)).toEqual({ questions: [], polls: [] });
});
