// How things look while they are dragged: the objects that stay in the drawing, and the copies that follow
// the pointer. No object is changed for it; when the manager goes, all look as before.
#pragma once

#include <map>
#include <set>

#include "database/stub.h"
#include "graphics/words.h"
#include "requests/ZrEdDragStyle.h"

class SSet;
class ZrDbEntity;

class ZrDragStyleManager
{
public:
    using StyleType = ZrEdDragStyle::StyleType;

    ZrDragStyleManager() = default;
    ~ZrDragStyleManager() { endDrag(); }
    ZrDragStyleManager(const ZrDragStyleManager&) = delete;
    ZrDragStyleManager& operator=(const ZrDragStyleManager&) = delete;

    void setDragSet(const SSet* set, const ZrEdDragStyle& style);
    void setEntityDragStyle(ZrDbObjectId original, const ZrEdDragStyle& style);
    bool showsPlainCopies() const; // of every object, so that its own graphics serve

    void beginDrawLoop(); // of one picture
    // Draws a copy; `original` is null for what is in no drawing.
    void drawPreviewEntity(ZrDbObjectId original, ZrDbEntity& drawn);
    void endDrawLoop(); // now the originals change, all at once
    void clearPreviewGraphics();
    void endDrag();
    void showHidden(bool on); // for a moment: originals that make way for their copies

    static void makeTransparent(ZrDbEntity& copy, StyleType type); // where the style wants it

private:
    using Styles = std::map<ZrDbObjectId, StyleType>;

    ZrEdDragStyle m_style;
    Styles m_wanted;  // of originals, until the picture is complete
    Styles m_applied; // of originals
    Styles m_dragged; // of copies that differ from the others
    bool m_isDrawing = false;
    bool m_wantsOthers = false; // who isn't wanted any more gets his own look back
    std::set<DrawingMode> m_modes;

    void draw(ZrDbEntity& drawn, DrawingMode mode);
};
