// Changes the speed of a computer opponent slightly to keep it near the players. So every player has an opponent near
// them, however well they drive.
//
// In the first part of the race, the opponent tries to stay ahead of the nearest player. Later it lets the player catch
// up. If it has fallen behind, it catches up, but doesn't overtake. The speed changes so slowly that players don't
// notice.
import { clamp, mixNumber } from '../../content/builder/lib/vector.mjs';

const minPace = 0.9;
const maxPace = 1.6;
const leadTolerance = 35; // metres by which the opponent may lead by more than `lead`
const maxLateLead = 10; // metres by which it may lead in the later part of the race

// How much `pace` changes per second:
const changePerMetre = 0.0008; // for each metre that the opponent is too far ahead
const changePerSpeed = 0.006; // for each m/s that it is faster than the player
const maxChange = 0.035;
const recovery = 0.05; // share of the difference to 1, while the opponent is at the right distance

export class RubberBand {
  pace = 1; // factor of the opponent's own speed
  secondsGained = 0; // by driving faster than its own speed; negative if it was slower
  #relativeSpeed = 0; // m/s by which it is faster than the nearest player
  #previousLead; // metres ahead of the nearest player

  // The opponent tries to lead by `lead` until it has driven `leadUntil`. If it is behind later, it stays `followDistance`
  // behind. All are in metres.
  constructor({ lead, leadUntil, followDistance }) {
    this.lead = lead;
    this.leadUntil = leadUntil;
    this.followDistance = followDistance;
  }

  // Updates `pace`. The distances are how far the opponent and the players have driven.
  updatePace(seconds, distance, playerDistances) {
    if (playerDistances.length === 0) return;
    const leads = playerDistances.map((playerDistance) => distance - playerDistance);
    const lead = leads.reduce((nearest, other) => (Math.abs(other) < Math.abs(nearest) ? other : nearest));
    this.#updateRelativeSpeed(seconds, lead);

    const changePerSecond = clamp(this.#wantedPaceChange(distance, lead), -maxChange, maxChange);
    this.pace = clamp(this.pace + changePerSecond * seconds, minPace, maxPace);
    this.secondsGained += (this.pace - 1) * seconds;
  }

  #updateRelativeSpeed(seconds, lead) {
    const previousLead = this.#previousLead ?? lead;
    const currentSpeed = (lead - previousLead) / seconds;
    this.#relativeSpeed = mixNumber(this.#relativeSpeed, currentSpeed, Math.min(1, seconds)); // averages the last second
    this.#previousLead = lead;
  }

  // Returns the change of `pace` per second.
  #wantedPaceChange(distance, lead) {
    const excessLead = this.#excessLead(distance, lead);
    if (excessLead === 0) return recovery * (1 - this.pace);
    return -changePerMetre * excessLead - changePerSpeed * this.#relativeSpeed;
  }

  // Returns by how many metres the opponent is too far ahead. Negative if it is too far behind.
  #excessLead(distance, lead) {
    const shouldLead = distance < this.leadUntil;
    if (shouldLead) {
      const nearestGoodLead = clamp(lead, this.lead, this.lead + leadTolerance);
      return lead - nearestGoodLead;
    }
    const isCatchingUp = this.pace > 1 || lead < -this.followDistance;
    return isCatchingUp ? lead + this.followDistance : Math.max(0, lead - maxLateLead);
  }
}
