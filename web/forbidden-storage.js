// Browsers that may keep nothing of a site, or of a frame in another one, fail as soon as they are asked for their
// storage. The page then keeps its things itself, until it is closed.
class PageStorage {
  getItem(key) {
    return Object.hasOwn(this, key) ? this[key] : null;
  }
  setItem(key, value) {
    this[key] = String(value);
  }
  removeItem(key) {
    Reflect.deleteProperty(this, key);
  }
  clear() {
    for (const key of Object.keys(this)) this.removeItem(key);
  }
}

const isForbidden = (name) => {
  try {
    return !window[name];
  } catch {
    return true;
  }
};

for (const name of ["localStorage", "sessionStorage"])
  if (isForbidden(name)) Object.defineProperty(window, name, { value: new PageStorage() });
