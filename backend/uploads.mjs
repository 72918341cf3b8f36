// The recorded driving that clients upload. Only the latest file of each kind is stored for an account.
import fs from 'node:fs';
import path from 'node:path';

const kinds = ['playstyle', 'positions'];
const uploadFolderIn = (dataFolder) => path.join(dataFolder, 'uploads');
const fileOf = (dataFolder, { id }, kind) => path.join(uploadFolderIn(dataFolder), `${id}-${kind}.zip`);

export function storeUpload(dataFolder, account, kind, bytes) {
  fs.mkdirSync(uploadFolderIn(dataFolder), { recursive: true, mode: 0o700 });
  fs.writeFileSync(fileOf(dataFolder, account, kind), bytes, { mode: 0o600 }); // replaces the previous file
}

export function removeUploads(dataFolder, account) {
  for (const kind of kinds) fs.rmSync(fileOf(dataFolder, account, kind), { force: true });
}
