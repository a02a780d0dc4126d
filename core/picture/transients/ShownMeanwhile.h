// What a command has drawn so far stays in sight while it asks for something that has no preview: a width, a
// word, the centre of an arc. For as long as this lives.
#pragma once

#include <memory>

#include "transients/ZrTmTransient.h"

class ZrDbEntity;

class ShownMeanwhile : public ZrTmTransient
{
public:
    explicit ShownMeanwhile(std::unique_ptr<ZrDbEntity> drawn); // null: nothing yet
    ~ShownMeanwhile() override;

private:
    unsigned setAttributes(ZrGiDrawableTraits* traits) override;
    bool worldDraw(ZrGiWorldDraw* draw) override;
    void viewportDraw(ZrGiViewportDraw* draw) override;
    ZrGiTransientDrawingMode drawingMode() const override { return kTransientPreview; }

    const std::unique_ptr<ZrDbEntity> m_drawn;
};
