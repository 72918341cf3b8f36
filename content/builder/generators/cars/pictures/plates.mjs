// Draws the number plates, and the plate behind captions. The game adds the texts.
import { draw } from './drawing.mjs';

// Draws the golden version of the number plate.
export const drawPremiumNumberPlate = () => draw(`
  <defs>
    <linearGradient id="gold" x2="0" y2="1">
      <stop offset="0" stop-color="#FFF2C4"/>
      <stop offset="0.5" stop-color="#F4CF6B"/>
      <stop offset="1" stop-color="#FFE9A6"/>
    </linearGradient>
  </defs>
  <rect width="512" height="112" fill="url(#gold)"/>
  <rect x="7" y="7" width="498" height="98" rx="12" fill="none" stroke="#BA6615" stroke-width="5"/>
  <path d="M20 22h26l-18 34h20L20 92l10-30H16Z" fill="#BA6615"/>`, [512, 112]);

export const drawNumberPlate = () => draw(`
  <rect width="512" height="112" fill="#F7F4EA"/>
  <rect x="6" y="6" width="500" height="100" rx="12" fill="none" stroke="#23263A" stroke-width="4"/>
  <rect x="8" y="8" width="42" height="96" rx="9" fill="#2E55C8"/>`, [512, 112]);

// Draws the plate behind the text that praises a stunt.
export const drawCaptionPlate = () => draw(`
  <path d="M36 6H506L476 122H6Z" fill="#12162E" fill-opacity="0.85"/>
  <path d="M36 6H60L30 122H6Z" fill="#FF6B2C"/>`, [512, 128]);
