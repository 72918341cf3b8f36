// Packs the built content: bundles that the game downloads from the backend, and the files that are installed with the game.
//
// bundles.json lists the bundles:
//   {
//     "city": {
//       "files": ["tracks/city", "sounds/birds.ogg"],
//       "keys": {"CITY_EVENING": {"scene": "tracks/city/evening.json"}, "Rim_*": {"template": "rims/*.json"}},
//       "staysBuiltIn": true,
//       "catalog": "decals"
//     }
//   }
//   files         files and folders. If several bundles list a file or one of its folders, the most specific entry wins.
//   keys          the names under which the game loads files. A key can have one file of each type. If the key and the path contain
//                 a *, it stands for any part of a file name.
//   staysBuiltIn  true if the files are also installed with the game, so that it works without a download
//   catalog       the catalog that lists the bundle: "catalog" if not set
// If a JSON file in a bundle mentions a file from another bundle, the catalog notes that the first bundle needs the second one.
//
// Files in served/ are in no bundle. The backend serves each one by itself: served/pictures/a.png as content/pictures/a.png.
//
// The results are:
//   served/CATALOG.json         the bundles and keys of each catalog
//   served/NAME-DIGEST.bundle   the bundles, as ZIP archives
//   files/                      the files that are installed with the game. Its copy of catalog.json is for starting without a network.
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { zipSync } from 'fflate';
import { readJsonIfExists, replaceFile, writeIfChanged } from './lib/files.mjs';

const types = ['scene', 'template', 'texture', 'sprite', 'material', 'clip', 'data'];
const compressedFile = /\.(png|jpg|ogg|mp3)$/;
const keepOldBundlesFor = 24 * 3600_000; // milliseconds

// `files` is the folder with the built content, `out` the folder for the results, and `content` the folder of bundles.json.
// `bundles` contains additional bundles in the same format.
export function pack({ files: builtFolder, out: outFolder, content: contentFolder, bundles: moreBundles = {} }) {
  const bundles = { ...readJsonIfExists(path.join(contentFolder, 'bundles.json')), ...moreBundles };
  const builtFiles = filesIn(builtFolder).filter((file) => file !== 'bundles.json');
  const singleFiles = builtFiles.filter((file) => file.startsWith('served/')).map((file) => file.slice('served/'.length));
  const assets = builtFiles.filter((file) => !file.startsWith('served/'));
  const bundleOf = assignToBundles(assets, bundles);

  const servedFolder = path.join(outFolder, 'served');
  const archivesFile = path.join(outFolder, 'packed.json');
  const previousArchives = readJsonIfExists(archivesFile); // of the last run, by the name of the bundle
  fs.mkdirSync(servedFolder, { recursive: true });
  const { archives, catalogs } = packBundles(bundles, bundleOf, previousArchives, { builtFolder, servedFolder });
  for (const [file, text] of Object.entries(catalogs)) writeIfChanged(path.join(servedFolder, file), text);
  for (const file of singleFiles) linkOrCopy(path.join(builtFolder, 'served', file), path.join(servedFolder, file));
  const archiveFiles = Object.values(archives).map(({ file }) => file);
  removeOutdatedFiles(servedFolder, new Set([...Object.keys(catalogs), ...archiveFiles, ...singleFiles]), previousArchives);

  const isInstalled = (asset) => !bundleOf.has(asset) || bundles[bundleOf.get(asset)].staysBuiltIn;
  installFiles(assets.filter(isInstalled), builtFolder, path.join(outFolder, 'files'), catalogs['catalog.json']);
  fs.writeFileSync(archivesFile, JSON.stringify(archives, null, 1));
}

// Makes `installedFolder` contain exactly these assets and the catalog.
function installFiles(assets, builtFolder, installedFolder, catalog) {
  fs.mkdirSync(installedFolder, { recursive: true });
  writeIfChanged(path.join(installedFolder, 'catalog.json'), catalog);
  for (const asset of assets) linkOrCopy(path.join(builtFolder, asset), path.join(installedFolder, asset));
  removeAllExcept(installedFolder, new Set(['catalog.json', ...assets]));
}

// Makes the archives that have changed. Returns:
//   archives   the file name, size and digest of each archive, by the name of the bundle
//   catalogs   the text of each catalog, by its file name
function packBundles(bundles, bundleOf, previousArchives, folders) {
  const archives = {};
  const catalogs = { catalog: { bundles: [], keys: [] } };
  for (const [name, { keys = {}, catalog: catalogName = 'catalog', staysBuiltIn = false }] of Object.entries(bundles)) {
    checkNames(name, catalogName);
    const bundle = readBundle(name, folders.builtFolder, bundleOf);
    archives[name] = updateArchive(bundle, previousArchives[name], folders);

    catalogs[catalogName] ??= { bundles: [], keys: [] };
    const catalog = catalogs[catalogName];
    catalog.bundles.push({ name, ...archives[name], needs: bundle.neededBundles, isBuiltIn: staysBuiltIn });
    catalog.keys.push(...catalogKeysOf(bundle, keys));
  }

  const catalogTexts = {};
  for (const [name, catalog] of Object.entries(catalogs)) catalogTexts[`${name}.json`] = `${JSON.stringify(catalog, null, 1)}\n`;
  return { archives, catalogs: catalogTexts };
}

// The names of bundles and catalogs become names of files, so only a few characters are allowed.
function checkNames(bundleName, catalogName) {
  const areValid = [bundleName, catalogName].every((name) => /^[\w-]+$/.test(name));
  if (!areValid) throw new Error(`bundles.json: "${bundleName}": names are made of letters, digits, _ and -`);
}

// ---- The contents of bundles ----

// Returns a map from each asset to the name of its bundle. Assets that no bundle lists are not in the map.
function assignToBundles(assets, bundles) {
  const entries = [];
  for (const [bundle, { files }] of Object.entries(bundles)) for (const fileOrFolder of files) entries.push({ bundle, fileOrFolder });
  entries.sort((a, b) => b.fileOrFolder.length - a.fileOrFolder.length); // the most specific entry first

  const bundleOf = new Map();
  const usedEntries = new Set();
  for (const asset of assets) {
    const entry = entries.find(({ fileOrFolder }) => asset === fileOrFolder || asset.startsWith(`${fileOrFolder}/`));
    if (!entry) continue;
    usedEntries.add(entry);
    bundleOf.set(asset, entry.bundle);
  }
  const unusedEntry = entries.find((entry) => !usedEntries.has(entry));
  if (unusedEntry) throw new Error(`bundles.json: ${unusedEntry.bundle}: there is nothing at "${unusedEntry.fileOrFolder}"`);
  return bundleOf;
}

// Returns the assets of a bundle, a digest of their names and contents, and the names of other bundles that the assets mention.
function readBundle(name, builtFolder, bundleOf) {
  const assets = [...bundleOf.keys()].filter((asset) => bundleOf.get(asset) === name);
  const neededBundles = new Set();
  const digests = assets.map((asset) => {
    const bytes = fs.readFileSync(path.join(builtFolder, asset));
    for (const text of textsInAsset(asset, bytes)) {
      const mentionedBundle = bundleOf.get(text);
      if (mentionedBundle && mentionedBundle !== name) neededBundles.add(mentionedBundle);
    }
    return `${asset} ${sha256(bytes)}\n`;
  });
  return { name, assets, digest: sha256(digests.join('')), neededBundles: [...neededBundles].sort() };
}

// Returns all texts in a JSON file. Some of them are paths of other assets.
function textsInAsset(asset, bytes) {
  if (!asset.endsWith('.json')) return [];
  try {
    return textsIn(JSON.parse(bytes));
  } catch (error) {
    throw new Error(`${asset}: ${error.message}`);
  }
}

function textsIn(value) {
  if (typeof value === 'string') return [value];
  return value && typeof value === 'object' ? Object.values(value).flatMap(textsIn) : [];
}

// Returns the keys of a bundle in the form in which catalogs list them. `keys` are those of its entry in bundles.json.
function catalogKeysOf({ name: bundle, assets }, keys) {
  const catalogKeys = [];
  for (const [keyPattern, pathsByType] of Object.entries(keys))
    for (const [type, pathPattern] of Object.entries(pathsByType))
      for (const { key, asset } of expandWildcard(keyPattern, pathPattern, assets)) catalogKeys.push({ key, type, path: asset, bundle });

  for (const { key, type, path: asset } of catalogKeys) {
    if (!types.includes(type)) throw new Error(`bundles.json: ${bundle}: ${key}: there is no type "${type}"`);
    if (!assets.includes(asset)) throw new Error(`bundles.json: ${bundle}: ${key}: "${asset}" is not in this bundle`);
  }
  return catalogKeys;
}

// Returns the key of each asset that `pathPattern` matches. The text that the * stands for replaces the * in `keyPattern`.
// A pattern without a * is the path of one asset.
function expandWildcard(keyPattern, pathPattern, assets) {
  const [start, end] = pathPattern.split('*');
  const hasWildcard = end !== undefined;
  if (!hasWildcard) return [{ key: keyPattern, asset: pathPattern }];

  const matches = [];
  for (const asset of assets) {
    const isMatch = asset.startsWith(start) && asset.endsWith(end) && asset.length > start.length + end.length;
    if (!isMatch) continue;
    const replacement = asset.slice(start.length, asset.length - end.length);
    if (!replacement.includes('/')) matches.push({ key: keyPattern.replace('*', replacement), asset });
  }
  return matches;
}

// ---- Archives ----

// Makes the archive of a bundle again if its contents have changed. Returns its file name, size and digest.
function updateArchive({ name, assets, digest }, previous, { builtFolder, servedFolder }) {
  const file = `${name}-${digest.slice(0, 16)}.bundle`;
  const isUpToDate = previous?.file === file && fs.existsSync(path.join(servedFolder, file));
  if (isUpToDate) return previous;

  const bytes = archiveOf(assets, builtFolder);
  replaceFile(path.join(servedFolder, file), bytes);
  console.log(`content: bundle ${name}, ${assets.length} files, ${(bytes.length / 1e6).toFixed(1)} MB`);
  return { file, size: bytes.length, sha256: sha256(bytes) };
}

function archiveOf(assets, builtFolder) {
  const mtime = new Date(1980, 0, 1); // always the same, so that the same files give the same archive
  const entries = assets.map((asset) => {
    const level = compressedFile.test(asset) ? 0 : 6;
    return [asset, [fs.readFileSync(path.join(builtFolder, asset)), { mtime, level }]];
  });
  return zipSync(Object.fromEntries(entries));
}

const sha256 = (content) => createHash('sha256').update(content).digest('hex');

// ---- Files ----

// Returns the paths of all files in a folder and its subfolders, relative to the folder.
function filesIn(folder, subfolder = '') {
  const entries = fs.readdirSync(path.join(folder, subfolder), { withFileTypes: true });
  return entries.flatMap((entry) => {
    const file = subfolder ? `${subfolder}/${entry.name}` : entry.name;
    return entry.isDirectory() ? filesIn(folder, file) : [file];
  }).sort();
}

// Makes `target` a hard link to `source`, or a copy where links aren't possible.
function linkOrCopy(source, target) {
  const existing = fs.statSync(target, { throwIfNoEntry: false });
  const isLinked = existing?.ino === fs.statSync(source).ino;
  if (isLinked) return;

  fs.mkdirSync(path.dirname(target), { recursive: true });
  fs.rmSync(`${target}.new`, { force: true });
  try {
    fs.linkSync(source, `${target}.new`);
  } catch {
    fs.copyFileSync(source, `${target}.new`);
  }
  fs.renameSync(`${target}.new`, target);
}

// Removes the files that aren't in `currentFiles`. Outdated bundles stay for a day, because games that are running may still download
// them.
function removeOutdatedFiles(servedFolder, currentFiles, previousArchives) {
  // For bundles that have just become outdated, the day begins now.
  const now = new Date();
  for (const { file } of Object.values(previousArchives)) {
    const archive = path.join(servedFolder, file);
    if (!currentFiles.has(file) && fs.existsSync(archive)) fs.utimesSync(archive, now, now);
  }
  const isRecentBundle = (file) =>
    file.endsWith('.bundle') && fs.statSync(path.join(servedFolder, file)).mtimeMs > Date.now() - keepOldBundlesFor;
  const recentBundles = filesIn(servedFolder).filter(isRecentBundle);
  removeAllExcept(servedFolder, new Set([...currentFiles, ...recentBundles]));
}

function removeAllExcept(folder, keptFiles) {
  for (const file of filesIn(folder)) if (!keptFiles.has(file)) fs.rmSync(path.join(folder, file));
}
