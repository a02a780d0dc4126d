// Jigs that show the size of what they draw, and take a typed size.
#pragma once

namespace ZirDDJig
{
bool canUseDynDimJig(); // sizes are shown, and a person answers
} // namespace ZirDDJig
