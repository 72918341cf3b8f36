// Lets a computer opponent show nitrous flames, and sometimes an emoji. It sends the same messages as a player's client.
import { pickAtRandom, randomBetween } from '../random.mjs';
import { modes } from './events.mjs';
import { toClient } from './messages.mjs';

const flames = { single: 2, double: 3 }; // numbers in the message "i_car_fx"
const minSpeedLack = 5; // m/s; the opponent uses nitrous if it is slower than planned by this much, such as after a bend
const catchingUpPace = 1.08; // factor of its own speed; it is catching up if it drives faster
const emojiDistance = 40; // maximum metres to a player for an emoji
const overtakenDistance = 5; // metres ahead that count as overtaking
const emojiChance = 0.5; // each time the opponent has a reason for one
const emojis = {
  pleased: [0, 1, 2, 6], // happy, in tears, cool, teasing
  annoyed: [3, 4, 5], // angry, sad, surprised
};

export class Gestures {
  // The next nitrous and the next emoji come after these times, in seconds since the bot's start.
  #nextNitrous = randomBetween(4, 25);
  #nextEmoji = randomBetween(15, 40);
  #wasAheadOf = new Map(); // player -> true if the bot was ahead of the player

  constructor(room, bot) {
    this.room = room;
    this.bot = bot;
  }

  // Call this after each step of the bot's driver.
  showGesturesIfDue() {
    if (this.bot.isDone) return;
    const hasNitrous = this.room.event.mode !== modes.battle;
    if (hasNitrous) this.#showNitrousIfDue(this.bot.driver);
    const players = this.room.presentRacers.filter((racer) => !racer.isBot && !racer.isDone && racer.carState);
    for (const player of players) this.#showEmojiIfOvertaken(player);
  }

  #showNitrousIfDue({ elapsed, speedLack, rubberBand }) {
    if (elapsed < this.#nextNitrous) return;
    const isCatchingUp = rubberBand.pace > catchingUpPace;
    const requiredSpeedLack = isCatchingUp ? 0 : minSpeedLack;
    if (speedLack < requiredSpeedLack) return;

    const needsDouble = isCatchingUp && speedLack > minSpeedLack;
    const effect = needsDouble ? flames.double : flames.single;
    this.room.sendToOpponents(this.bot, toClient.carEffect, this.bot.joinOrder, effect, 1);
    const secondsToNext = isCatchingUp ? randomBetween(14, 24) : randomBetween(25, 50);
    this.#nextNitrous = elapsed + secondsToNext;
  }

  // May show an emoji if the bot has just overtaken this player, or the other way round.
  #showEmojiIfOvertaken(player) {
    const { driver, joinOrder } = this.bot;
    const lead = driver.distance - player.distance;
    const hasOrderChanged = this.#updateWhoIsAhead(player, lead);
    const canShowEmoji = Math.abs(lead) <= emojiDistance && driver.elapsed >= this.#nextEmoji;
    if (!hasOrderChanged || !canShowEmoji) return;

    this.#nextEmoji = driver.elapsed + randomBetween(25, 60);
    if (Math.random() >= emojiChance) return;
    const hasBotOvertaken = lead > 0;
    const emoji = pickAtRandom(hasBotOvertaken ? emojis.pleased : emojis.annoyed);
    this.room.sendToAll(toClient.emoji, joinOrder, emoji);
  }

  // Notes whether the bot or the player is ahead. Returns true if that has changed.
  #updateWhoIsAhead(player, lead) {
    if (Math.abs(lead) < overtakenDistance) return false; // they drive side by side
    const isAhead = lead > 0;
    const wasAhead = this.#wasAheadOf.get(player);
    this.#wasAheadOf.set(player, isAhead);
    return wasAhead !== undefined && wasAhead !== isAhead;
  }
}
