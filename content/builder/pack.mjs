// Packs what bundles.json names into the archives that the backend serves, and puts the rest into the client's own files.
//
//   {
//     "city": {
//       "files": ["tracks/city", "sounds/birds.ogg"],      files and folders, without those of other bundles
//       "keys": {"CITY_EVENING": {"scene": "tracks/city/evening.json"}},    one key may hold several types;
//                                                          a * in both stands for the same text: "Rim_*": {"template": "rims/*.json"}
//       "staysBuiltIn": true,                              the client has its files too, without a download
//       "catalog": "decals"                                another catalog than the first, "catalog"
//     }
//   }
//
// Types: scene, template, texture, sprite, material, clip, data. A bundle needs those whose files its JSON files mention.
// What lies below served/ is no part of any bundle: the backend serves it file by file, "served/pictures/a.png" as
// content/pictures/a.png.
// Result: served/CATALOG.json, served/NAME-DIGEST.bundle, files/... with a copy of the first catalog for a start without network.
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { zipSync } from 'fflate';

const types = ['scene', 'template', 'texture', 'sprite', 'material', 'clip', 'data'];
const packedAlready = /\.(png|jpg|ogg|mp3)$/;
const longestGame = 24 * 3600_000; // ms for which one that runs meanwhile may ask for the bundles of before
const sha256 = (...parts) => parts.reduce((hash, part) => hash.update(part), createHash('sha256')).digest('hex');

function list(folder, below = '') {
  return fs.readdirSync(path.join(folder, below), { withFileTypes: true }).flatMap((entry) => {
    const name = below ? `${below}/${entry.name}` : entry.name;
    return entry.isDirectory() ? list(folder, name) : [name];
  }).sort();
}

function* textsOf(value) {
  if (typeof value === 'string') yield value;
  else if (value && typeof value === 'object') for (const part of Object.values(value)) yield* textsOf(part);
}

// Sorts the assets into bundles: the longest mention of a place wins.
function assign(bundles, assets) {
  const places = Object.entries(bundles).flatMap(([name, { files }]) => files.map((place) => ({ name, place, isUsed: false })));
  places.sort((a, b) => b.place.length - a.place.length);
  const bundleOf = new Map();
  for (const asset of assets) {
    const place = places.find((one) => asset === one.place || asset.startsWith(`${one.place}/`));
    if (!place) continue;
    place.isUsed = true;
    bundleOf.set(asset, place.name);
  }
  const unused = places.find((one) => !one.isUsed);
  if (unused) throw new Error(`bundles.json: ${unused.name}: there is nothing at "${unused.place}"`);
  return bundleOf;
}

function mentionedIn(asset, bytes) {
  if (!asset.endsWith('.json')) return [];
  try {
    return [...textsOf(JSON.parse(bytes))];
  } catch (error) {
    throw new Error(`${asset}: ${error.message}`);
  }
}

// Keys with a * become one for each file that fits.
function* keysOf(keys, own) {
  for (const [key, values] of Object.entries(keys))
    for (const [type, asset] of Object.entries(values)) {
      const [before, after] = asset.split('*');
      if (after === undefined) yield [key, type, asset];
      else for (const file of own.filter((name) => name.startsWith(before) && name.endsWith(after) && name.length > before.length + after.length)) {
        const text = file.slice(before.length, file.length - after.length);
        if (!text.includes('/')) yield [key.replace('*', text), type, file];
      }
    }
}

function makeArchive(from, assets) {
  const mtime = new Date(1980, 0, 1); // the same bytes at any time
  return zipSync(Object.fromEntries(assets.map((asset) =>
    [asset, [fs.readFileSync(path.join(from, asset)), { mtime, level: packedAlready.test(asset) ? 0 : 6 }]])));
}

function place(source, target) {
  const present = fs.statSync(target, { throwIfNoEntry: false });
  if (present?.ino === fs.statSync(source).ino) return;
  fs.mkdirSync(path.dirname(target), { recursive: true });
  fs.rmSync(`${target}.new`, { force: true });
  try {
    fs.linkSync(source, `${target}.new`);
  } catch {
    fs.copyFileSync(source, `${target}.new`);
  }
  fs.renameSync(`${target}.new`, target);
}

function writeChanged(file, text) {
  if (fs.existsSync(file) && fs.readFileSync(file, 'utf8') === text) return;
  fs.writeFileSync(`${file}.new`, text);
  fs.renameSync(`${file}.new`, file);
}

function removeOthers(folder, kept) {
  for (const name of list(folder)) if (!kept.has(name)) fs.rmSync(path.join(folder, name));
}

// `files`: all assets that were built; `out`: where served/ and files/ go; `content`: where bundles.json lies; `bundles`:
// more of them.
export async function pack({ files: from, out, content, bundles: made = {} }) {
  const authored = path.join(content, 'bundles.json');
  const bundles = { ...(fs.existsSync(authored) ? JSON.parse(fs.readFileSync(authored, 'utf8')) : {}), ...made };
  const all = list(from).filter((name) => name !== 'bundles.json');
  const single = all.filter((name) => name.startsWith('served/'));
  const assets = all.filter((name) => !name.startsWith('served/'));
  const bundleOf = assign(bundles, assets);
  const served = path.join(out, 'served');
  const builtIn = path.join(out, 'files');
  fs.mkdirSync(served, { recursive: true });
  fs.mkdirSync(builtIn, { recursive: true });

  const stampFile = path.join(out, 'packed.json');
  const previous = fs.existsSync(stampFile) ? JSON.parse(fs.readFileSync(stampFile, 'utf8')) : {};
  const stamps = {};
  const catalogs = { catalog: { bundles: [], keys: [] } };
  for (const [name, { keys = {}, catalog = 'catalog', staysBuiltIn = false }] of Object.entries(bundles)) {
    if (![name, catalog].every((one) => /^[\w-]+$/.test(one))) throw new Error(`bundles.json: "${name}": names are made of letters, digits, _ and -`);
    const own = assets.filter((asset) => bundleOf.get(asset) === name);
    const needs = new Set();
    const digests = own.map((asset) => {
      const bytes = fs.readFileSync(path.join(from, asset));
      for (const text of mentionedIn(asset, bytes)) {
        const other = bundleOf.get(text);
        if (other && other !== name) needs.add(other);
      }
      return `${asset} ${sha256(bytes)}\n`;
    });
    const stamp = sha256(...digests);
    const file = `${name}-${stamp.slice(0, 16)}.bundle`;
    let known = previous[name];
    if (known?.file !== file || !fs.existsSync(path.join(served, file))) {
      const bytes = makeArchive(from, own);
      fs.writeFileSync(path.join(served, `${file}.new`), bytes);
      fs.renameSync(path.join(served, `${file}.new`), path.join(served, file));
      known = { file, size: bytes.length, sha256: sha256(bytes) };
      console.log(`content: bundle ${name}, ${own.length} files, ${(bytes.length / 1e6).toFixed(1)} MB`);
    }
    stamps[name] = known;
    catalogs[catalog] ??= { bundles: [], keys: [] };
    catalogs[catalog].bundles.push({ name, ...known, needs: [...needs].sort(), isBuiltIn: staysBuiltIn });
    for (const [key, type, asset] of keysOf(keys, own)) {
      if (!types.includes(type)) throw new Error(`bundles.json: ${name}: ${key}: there is no type "${type}"`);
      if (!own.includes(asset)) throw new Error(`bundles.json: ${name}: ${key}: "${asset}" is not in this bundle`);
      catalogs[catalog].keys.push({ key, type, path: asset, bundle: name });
    }
  }

  const texts = Object.entries(catalogs).map(([name, catalog]) => [`${name}.json`, `${JSON.stringify(catalog, null, 1)}\n`]);
  for (const [name, text] of texts) writeChanged(path.join(served, name), text);
  for (const name of single) place(path.join(from, name), path.join(out, name));
  const singleNames = single.map((name) => name.slice('served/'.length));
  const current = new Set([...texts.map(([name]) => name), ...Object.values(stamps).map(({ file }) => file), ...singleNames]);
  for (const { file } of Object.values(previous))
    if (!current.has(file) && fs.existsSync(path.join(served, file))) fs.utimesSync(path.join(served, file), new Date(), new Date());
  const isAskedFor = (name) => name.endsWith('.bundle') && fs.statSync(path.join(served, name)).mtimeMs > Date.now() - longestGame;
  removeOthers(served, new Set([...current, ...list(served).filter(isAskedFor)]));

  const kept = new Set(['catalog.json']);
  writeChanged(path.join(builtIn, 'catalog.json'), texts[0][1]);
  for (const asset of assets) {
    if (bundleOf.has(asset) && !bundles[bundleOf.get(asset)].staysBuiltIn) continue;
    kept.add(asset);
    place(path.join(from, asset), path.join(builtIn, asset));
  }
  removeOthers(builtIn, kept);
  fs.writeFileSync(stampFile, JSON.stringify(stamps, null, 1));
}
