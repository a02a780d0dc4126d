// Points of a finely measured curve lie close together. STRETCH of something that ends on it takes one of
// them along, past others that stay: the curve runs back on itself then, gets longer, and looks as before.
#pragma once

#include <functional>

class ZrDbEntity;

class FoldedCurves
{
public:
    // True: nothing but such a fold would come of the stretch, and so the curve is to stay as it is.
    bool keep(const ZrDbEntity& entity, const std::function<void(ZrDbEntity& copy)>& stretch);
    void tell() const; // once all is done

private:
    int m_kept = 0, m_folded = 0;
};
