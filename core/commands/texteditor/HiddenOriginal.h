// While a text is written in its place, its original isn't seen.
#pragma once

#include <memory>

#include "runtime/ZrDbObjectId.h"

class HiddenOriginal
{
public:
    explicit HiddenOriginal(ZrDbObjectId text); // null: a new one has none
    ~HiddenOriginal();
    HiddenOriginal(const HiddenOriginal&) = delete;

private:
    class LeftOut;

    const ZrDbObjectId m_text;
    std::unique_ptr<LeftOut>
        m_leftOut; // attributes are drawn with their reference, which stays where it lies
};
