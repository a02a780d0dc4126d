// References that show the same block and differ in their place alone are drawn once, and copied. The
// variable BLOCKOPT switches it on; with 3 each regeneration tells what it has saved.
#pragma once

class BlockRegenOpt // around each pass over the drawing
{
public:
    BlockRegenOpt();
    ~BlockRegenOpt();
    BlockRegenOpt(const BlockRegenOpt&) = delete;
    BlockRegenOpt& operator=(const BlockRegenOpt&) = delete;
};
