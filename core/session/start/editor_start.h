// Brings the display and the pointing device up for the first drawing, and the editor down at the end.
#pragma once

namespace Reinitialize
{
inline constexpr int PointingDevice = 1;
inline constexpr int DeviceState = 4;
inline constexpr int Aliases = 16;
} // namespace Reinitialize
void reinit_zorv(bool askUser, int what);

void initZrEd();
void killZrEd(); // takes the editor down
void quit();
