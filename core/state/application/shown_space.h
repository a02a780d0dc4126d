// Whether the model is shown, or a layout.
#pragma once

bool isTileModeOn(); // the model; also without a drawing
