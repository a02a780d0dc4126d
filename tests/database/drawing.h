// A drawing with an undo history, and short ways to put lines into it.
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include "database/file/object_filer.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpUndoController.h"
#include "database/ZrDbLine.h"
#include "runtime/utf8.h"

class Drawing : public testing::Test
{
protected:
    // The history is attached before a test begins, so that all changes made by a test can be
    // undone.
    Drawing() { database.imp()->setUndoController(&undo); }
    // The members are still alive here. The drawing lets go of the history first, so that its own
    // destruction doesn't write into it.
    ~Drawing() override { database.imp()->setUndoController(nullptr); }

    // Posts the line and closes it at once, so that the id can be opened for writing right away.
    ZrDbObjectId addLine(double x1, double y1, double x2, double y2)
    {
        auto* const line = new ZrDbLine({x1, y1, 0}, {x2, y2, 0});
        ZrDbObjectId id;
        EXPECT_EQ(zrdbPostToDb(line, &database, true, &id), Zorv::eOk);
        return id;
    }

    void moveEnd(ZrDbObjectId id, double x, double y)
    {
        const ZrDbObjectPointer<ZrDbLine> line(id, ZrDb::kForWrite);
        ASSERT_EQ(line.openStatus(), Zorv::eOk);
        EXPECT_EQ(line->setEndPoint({x, y, 0}), Zorv::eOk);
    }

    void erase(ZrDbObjectId id, bool erasing = true)
    {
        // The last argument lets erased lines be opened as well. Without it erase(id, false) could
        // never bring one back.
        const ZrDbObjectPointer<ZrDbLine> line(id, ZrDb::kForWrite, true);
        ASSERT_EQ(line.openStatus(), Zorv::eOk);
        EXPECT_EQ(line->erase(erasing), Zorv::eOk);
    }

    // End points of the living lines, in drawing order.
    std::vector<std::vector<double>> lines()
    {
        std::vector<std::vector<double>> found;
        ZrDbQuickSpaceIterator walk;
        // setSpace already stands on the first entity, hence the do loop. In an empty space it
        // returns false and the list stays empty.
        if (walk.setSpace(database.modelSpaceId()))
            do
                if (const auto* const line = ZrDbLine::cast(walk.impEntity()))
                    found.push_back(
                        {line->startPoint().x, line->startPoint().y, line->endPoint().x, line->endPoint().y});
            while (walk.nextStub());
        return found;
    }

    // Declared before the drawing and so destroyed after it, because the drawing keeps a pointer
    // to it.
    ZrDbImpUndoController undo;
    ZrDbDatabase database{true, true};
};

using Lines = std::vector<std::vector<double>>;

// All objects by handle: class, owner and what they write of themselves.
inline std::map<std::uint64_t, std::string> contentsOf(ZrDbDatabase& drawing)
{
    std::map<std::uint64_t, std::string> all;
    drawing.imp()->stubs().forEach([&](ZrDbStub& stub) {
        // Erased objects are left out, and so are those that can't be built. The latter are
        // missing from the map, which is how tests on damaged files count losses.
        const ZrDbObject* const object = stub.isErased() ? nullptr : stub.slowObject();
        if (!object)
            return;
        zr::ObjectFiler filer(*drawing.imp());
        filer.beginWriting();
        // The owner goes ahead of the object's own fields, so that two drawings also differ when
        // an object has merely come under another owner.
        filer.writeHardPointerId(stub.owner);
        object->dwgOut(&filer);
        all[stub.handle] = zr::toUtf8(object->isA()->name()) + ' ' +
                           std::string(reinterpret_cast<const char*>(filer.data()), filer.size());
    });
    return all;
}
