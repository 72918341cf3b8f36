// Packs a folder with small test files like the game's content.
//
//   node tests/support/packContent.mjs SOURCE OUT
//
// SOURCE also contains bundles.json. The backend can serve the result, which is in the subfolder "served" of OUT.
import { pack } from '../../content/builder/pack.mjs';

const [source, out] = process.argv.slice(2);
await pack({ files: source, content: source, out });
