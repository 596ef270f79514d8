#pragma once

// The ways between the pages of this folder. Main thread only.

void openZWaveControllers();
/// `addrId` is the hub's.
void openZWaveController(unsigned addrId, unsigned homeId);
void openZWaveDevice(unsigned deviceId);
void openZWaveDeviceSettings(unsigned deviceId);
