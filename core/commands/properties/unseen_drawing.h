// Who draws on a layer that his viewport doesn't show is told once: what he draws seems to vanish.
#pragma once

void startTellingOfUnseenDrawing();
void stopTellingOfUnseenDrawing();
