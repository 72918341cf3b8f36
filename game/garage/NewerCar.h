#pragma once

// Players can win a car on a device with a newer version of the game. This version may not have the car's 3D model.
namespace zento {

struct CarDetails;

// Returns true if a loaded content catalog lists the car's model.
bool IsModelSupported(const CarDetails& car);

// Returns true if the selected car can be shown. Otherwise, a popup asks the player to update the game or to choose another car.
bool RequireSupportedCar();

} // namespace zento
