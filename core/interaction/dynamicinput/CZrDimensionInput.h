// Values typed into the sizes that stand beside what is dragged. Tab holds one and goes on to the next; Enter
// takes the point that comes of them. Coordinates, typed there, go on in the boxes at the pointer.
#pragma once

#include <memory>

#include "dynamicinput/CZrDynInput.h"
#include "dynamicinput/private/TypedLine.h"
#include "runtime/ZrString.h"

class OverlayPicture;
class ZrDynamicDimManager;

// One for each document.
class CZrDimensionInput : public CZrDynInput
{
public:
    CZrDimensionInput();
    ~CZrDimensionInput() override;
    static CZrDimensionInput* current(); // null: no size is there to be typed

    bool isEnabled() const override { return true; }
    bool isVisible() const override { return m_picture != nullptr; }
    bool hide() override;
    bool onExternalKeyDown(unsigned key) override;
    bool onExternalChar(unsigned character) override;

private:
    bool validateInput(double& value) const; // as the focal size measures
    bool take(int status);                   // false: the text is no value, and is marked so
    bool processTabKey();
    void refuse();
    void paint(bool isRefused);

    ZrString m_text; // empty: nothing is typed
    TypedLine m_line;
    std::unique_ptr<OverlayPicture> m_picture;
};
