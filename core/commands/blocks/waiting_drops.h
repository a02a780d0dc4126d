// What is dropped on the drawing and waits for its command.
#pragma once

struct WaitingDrops {
    int blocks = 0, references = 0;
};
WaitingDrops& waitingDrops();
