import { expect, it } from "vitest";
import { testBackend } from "./testing.ts";

const { call, signUp } = testBackend();

const logo = { id: 1, url: "data:image/png;base64,AAAA", name: "northwind.png" };

it("keeps brands for their owner alone, as they were changed last", async () => {
  const [ana, bo] = [await signUp("ana@example.com"), await signUp("bo@example.com")];
  const { brand } = await call(
    "/brand/createBrand",
    { brand: { name: " Friday ", config: { logoList: [logo] } } },
    ana,
  );
  expect(brand).toEqual({ id: brand.id, name: "Friday" });
  await call("/brand/createBrand", { brand: { name: "Monday", config: {} } }, bo);

  const config = { bgColor: "#123456", logoList: [logo], banners: [] };
  const changed = { brand: { id: brand.id, name: "Friday", config } };
  expect(await call("/brand/updateBrandConfig", changed, bo)).toMatchObject({ status: 404 });
  expect(await call("/brand/getBrandById", { id: brand.id }, bo)).toMatchObject({ status: 404 });
  expect(await call("/brand/deleteBrandById", { id: brand.id }, bo)).toMatchObject({ success: true });
  expect(await call("/brand/updateBrandConfig", changed, ana)).toMatchObject({ success: true });
  expect((await call("/brand/getBrandById", { id: brand.id }, ana)).brand.config).toMatchObject(config);

  expect((await call("/brand/getMyBrands", undefined, ana)).brands).toEqual([{ id: brand.id, name: "Friday" }]);
  await call("/brand/deleteBrandById", { id: brand.id }, ana);
  expect((await call("/brand/getMyBrands", undefined, ana)).brands).toEqual([]);
  expect(await call("/brand/updateBrandConfig", changed, ana)).toMatchObject({ status: 404 });
});

it("takes nothing but pictures, and no more of them than a brand has room for", async () => {
  const ana = await signUp("ana@example.com");
  const create = (config: object) => call("/brand/createBrand", { brand: { name: "Friday", config } }, ana);
  expect(await create({ logoList: [{ ...logo, url: "https://example.com/logo.png" }] })).toMatchObject({ status: 400 });
  expect(await create({ bgColor: "red; background: url(//example.com)" })).toMatchObject({ status: 400 });
  const large = { ...logo, url: logo.url + "A".repeat(5_500_000) };
  expect(await create({ logoList: [large] })).toMatchObject({ success: true });
  expect(await create({ logoList: Array(4).fill(large) })).toMatchObject({ status: 413 });
});
