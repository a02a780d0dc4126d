// Shows what a selection would pick while one is asked for.
#pragma once

class ZrCommandSelectionPreview;

class ZrSelectionPreviewEnabler
{
public:
    explicit ZrSelectionPreviewEnabler(ZrCommandSelectionPreview* = nullptr, int = 0, bool = true) {}
    bool isPreviewing() const { return false; }
};
