// The objects that a block, or a file, is made of, and what becomes of them afterwards. The user's choice for
// that stays: BLOCKCREATEMODE, WBLOCKCREATEMODE.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "database/local_points.h"
#include "database/ZrDbObject.h"

class ZrDbBlockReference;

class BlockSource
{
public:
    explicit BlockSource(const wchar_t* modeVariable) : m_variable(modeVariable) {}

    struct Annotations {
        bool areOn = false; // references are as large on the sheet at every scale
        bool followPaper = false;
    };
    void offer(const Annotations& usual) { m_annotations = usual; } // the user may want others

    bool ask(); // false: cancelled, or nothing was selected
    // The objects stay or go. `replace` is asked for what takes their place; false: nothing does, and they
    // stay.
    bool objectsStay() const;
    void applyMode(const std::function<bool()>& replace) const;
    bool replaceBy(ZrDbObjectId block) const;        // blocks lie along the user's axes
    bool replaceByDrawing(ZrDbObjectId block) const; // and drawings along those of the world

    const LocalPoint& base() const { return m_base; }
    const ZrDbObjectIdArray& objects() const { return m_objects; }
    const Annotations& annotations() const { return *m_annotations; } // that were offered

private:
    void showMode() const;
    bool askBase();
    bool askMode() const;
    bool askAnnotations();
    bool add(std::unique_ptr<ZrDbBlockReference> reference) const;

    const wchar_t* const m_variable;
    LocalPoint m_base;
    ZrDbObjectIdArray m_objects;
    std::optional<Annotations> m_annotations;
};
