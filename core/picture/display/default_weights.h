// Lineweights that all open drawings share.
#pragma once

// How wide "default" lines are, and how wide all weights look on screens: as the user's settings have it now.
void showDefaultWeights();
