#pragma once

namespace zento {

// Estimates when an opponent's client has sent its position records.
//
// The records contain no time, and the network delivers some of them later than others. But the time between two records follows from the distance
// that the car has driven and its speed. The clock adds up these times. It slowly corrects itself by the arrival times, so that late records hardly
// matter.
class RecordClock {
public:
    // Call one of these functions for each record. `expectedSendTime` is the time of arrival minus the usual delay of the network.
    void Restart(double expectedSendTime); // for the first record, or if the time since the previous record is unknown
    void Advance(float secondsSincePreviousRecord, double expectedSendTime);

    double SendTime() const { return sendTime; } // real time when the latest record was sent

private:
    double sendTime = 0;
    int recordCount = 0;     // since the last restart
    float previousError = 0; // seconds
};

} // namespace zento
