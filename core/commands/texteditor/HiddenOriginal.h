// While a text is written in its place, its original isn't seen.
#pragma once

#include <memory>

#include "runtime/ZrDbObjectId.h"

class ZrDbBlockReference;

class HiddenOriginal
{
public:
    explicit HiddenOriginal(ZrDbObjectId text); // null: a new one has none
    ~HiddenOriginal();
    HiddenOriginal(const HiddenOriginal&) = delete;

private:
    ZrDbObjectId m_hidden;
    std::unique_ptr<ZrDbBlockReference> m_rest; // attributes are drawn with their reference: what stays of it
};
