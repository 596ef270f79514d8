#pragma once

namespace engine {

/// Lets the process keep memory that it frees instead of returning it to the system at once. GL drivers that draw in
/// software free and allocate megabytes in every frame, and the system clears each page anew that it hands out. For the
/// start of `main`.
void keepFreedMemory();

} // namespace engine
