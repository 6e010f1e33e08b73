/*
 * Drives the brand calls of a test backend from outside, as signed-up users who hold tokens.
 * Pictures go up first, since a brand may only name addresses that its owner got from an earlier
 * upload; the brand is then created, changed, read and deleted with that address in its config.
 * The last test goes below the calls: it writes old-style rows straight into the database file and
 * runs the picture step on them by hand.
 */
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { expect, it } from "vitest";
import { moveBrandPictures } from "./brand-pictures.ts";
import { openDatabase } from "./database.ts";
import { testBackend } from "./testing.ts";

const { call, signUp, url, restart, dataFolder } = testBackend();

/**
 * The address has the form of a stored picture's, but no such picture was uploaded. It therefore
 * gets as far as the search for the file and ends in 409, where an address of another form ends in
 * 400.
 */
const logo = { id: 1, url: `/brand/picture/${"0".repeat(16)}-${"1".repeat(32)}`, name: "northwind.png" };

/**
 * The blob has no type and no file name is given, so nothing but its first bytes tells what kind
 * of file it is.
 */
const send = (content: string, token: string) => {
  const form = new FormData();
  form.append("file", new Blob([content]));
  return call("/brand/picture/", form, token);
};
/**
 * Begins as a GIF does and goes on as plain text, so that a served picture can be compared as a
 * string.
 */
const gif = "GIF89a\x01\0\x01\0, and more of it";

it("keeps brands for their owner alone, as they were changed last", async () => {
  const [ana, bo] = [await signUp("ana@example.com"), await signUp("bo@example.com")];
  const logoList = [{ ...logo, url: (await send(gif, ana))["url"] as string }];
  const { brand } = await call("/brand/createBrand", { brand: { name: " Friday ", config: { logoList } } }, ana);
  expect(brand).toEqual({ id: brand.id, name: "Friday" });
  await call("/brand/createBrand", { brand: { name: "Monday", config: {} } }, bo);

  const config = { bgColor: "#123456", logoList, banners: [] };
  const changed = { brand: { id: brand.id, name: "Friday", config } };
  expect(await call("/brand/updateBrandConfig", changed, bo)).toMatchObject({ status: 404 });
  expect(await call("/brand/getBrandById", { id: brand.id }, bo)).toMatchObject({ status: 404 });
  // Deleting is limited to the caller's own rows, so Bo's call succeeds without touching anything.
  // Ana's update on the next line shows that her brand is still there.
  expect(await call("/brand/deleteBrandById", { id: brand.id }, bo)).toMatchObject({ success: true });
  expect(await call("/brand/updateBrandConfig", changed, ana)).toMatchObject({ success: true });
  expect((await call("/brand/getBrandById", { id: brand.id }, ana)).brand.config).toMatchObject(config);

  expect((await call("/brand/getMyBrands", undefined, ana)).brands).toEqual([{ id: brand.id, name: "Friday" }]);
  await call("/brand/deleteBrandById", { id: brand.id }, ana);
  expect((await call("/brand/getMyBrands", undefined, ana)).brands).toEqual([]);
  expect(await call("/brand/updateBrandConfig", changed, ana)).toMatchObject({ status: 404 });
});

it("takes nothing but pictures of its own", async () => {
  const ana = await signUp("ana@example.com");
  const create = (config: object) => call("/brand/createBrand", { brand: { name: "Friday", config } }, ana);
  expect(await create({ logoList: [{ ...logo, url: "https://example.com/logo.png" }] })).toMatchObject({ status: 400 });
  expect(await create({ bgColor: "red; background: url(//example.com)" })).toMatchObject({ status: 400 });
  expect(await create({ logoList: [logo] })).toMatchObject({ status: 409, error: { code: "PICTURE_GONE" } });
  expect(await send("<svg onload='alert(1)'/>", ana)).toMatchObject({ status: 400 });
  const { url: address } = (await send(gif, ana)) as unknown as { url: string };
  expect(await create({ logoList: [{ ...logo, url: address }] })).toMatchObject({ success: true });
  expect(await (await fetch(url() + address)).text()).toBe(gif);
  await call("/user/deleteAccount", { password: "a good password" }, ana);
  expect((await fetch(url() + address)).status).toBe(404);
});

it("takes over brands with the pictures in them, and leaves a damaged one alone", async () => {
  const ana = await signUp("ana@example.com");
  const create = async () =>
    (await call("/brand/createBrand", { brand: { name: "Tea", config: {} } }, ana))["brand"].id;
  const [damaged, whole] = [await create(), await create()];
  await restart({}, () => {
    const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
    const picture = `data:image/gif;base64,${btoa(gif)}`;
    const logoList = [
      { ...logo, url: picture },
      { ...logo, id: 2, url: "data:image/gif,%" },
    ];
    const config = { logoList, bgFile: { name: "a.gif", url: picture } };
    const write = database.prepare("UPDATE brands SET config = ? WHERE id = ?");
    write.run("{", damaged);
    write.run(JSON.stringify(config), whole);
    // The picture step is to run alone, as the first of a list of one, so the version goes to 0
    // and ends at 1. The number from before is put back afterwards, or the next start would repeat
    // steps that these tables have had.
    const [version] = database.prepare("PRAGMA user_version").all();
    database.exec("PRAGMA user_version = 0");
    database.close();
    const moved = openDatabase(dataFolder(), [{ table: "brands", change: moveBrandPictures }]);
    moved.exec(`PRAGMA user_version = ${String(version?.["user_version"])}`);
    moved.close();
  });
  const { config } = (await call("/brand/getBrandById", { id: whole }, ana))["brand"];
  expect(config.logoList).toHaveLength(1);
  for (const { url: address } of [config.logoList[0], config.bgFile])
    expect(await (await fetch(url() + address)).text()).toBe(gif);
  expect(await call("/brand/getBrandById", { id: damaged }, ana)).toMatchObject({ status: 404 });
  // The list is read without the configs, so the damaged brand still counts here although it can't
  // be opened.
  expect((await call("/brand/getMyBrands", undefined, ana))["brands"]).toHaveLength(2);
});
