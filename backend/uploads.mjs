// The recorded driving that clients upload. Only the latest file of each kind is stored for an account.
import fs from 'node:fs';
import path from 'node:path';

const kinds = ['playstyle', 'positions'];
export const uploadsIn = (data) => path.join(data, 'uploads');
export const uploadOf = (data, { id }, kind) => path.join(uploadsIn(data), `${id}-${kind}.zip`);

export function forgetUploads(data, account) {
  for (const kind of kinds) fs.rmSync(uploadOf(data, account, kind), { force: true });
}
