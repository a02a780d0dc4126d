// What users hear of what has come from another drawing.
#pragma once

#include <vector>

#include "runtime/forward.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;

namespace zr
{

// It is told once, when the last of these goes: sixty sheets would tell it sixty times.
class ToldTogether
{
public:
    enum class Names {
        OfOthers,
        OfThisDrawing // what went out of it comes back, and nobody needs to hear that they are there
    };
    explicit ToldTogether(Names names = Names::OfOthers);
    ~ToldTogether();
    ToldTogether(const ToldTogether&) = delete;
    ToldTogether& operator=(const ToldTogether&) = delete;
};

// These are here already, and stay as they are here.
void tellNamesHere(const std::vector<ZrString>& names);

} // namespace zr
