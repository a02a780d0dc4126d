/*
 * Renews the pictures that a drawing keeps of its module objects. Class numbers are marked first,
 * then the stubs are gone through: objects of marked classes are drawn into a recorder that
 * gathers their lines and faces, while other objects keep the picture they had. The result is
 * handed over as one new collection, which is empty when PROXYGRAPHICS is off.
 */
#include "files/module_pictures.h"

#include <utility>

#include "database/base/stub_store.h"
#include "database/header_methods.h"
#include "database/open_objects.h"
#include "database/proxy_pictures.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpDatabase.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/edge_records.h"
#include "regeneration/Output.h"
#include "runtime/ZrRxClass.h"

namespace
{
// Takes what one object draws.
class Recorder final : private Output
{
public:
    ZrDbKeptPicture recorded(ZrDbEntity& object)
    {
        m_context.draw(&object);
        // Leaves the list empty, so the same recorder can take the next object without strokes
        // from this one.
        return std::exchange(m_strokes, {});
    }

private:
    void line(const glineseg& piece) override
    {
        const ZrCmEntityColor colour = m_context.traits().trueColor();
        // Pieces that join exactly and share a colour become one stroke: (0,0)-(1,0) and
        // (1,0)-(1,1) give three points. The test for a filled stroke comes before its last point
        // is read, as a line must not run on from a face.
        const bool goesOn = !m_strokes.empty() && !m_strokes.back().isFilled &&
                            m_strokes.back().colour == colour && m_strokes.back().points.back() == piece.from;
        if (!goesOn)
            m_strokes.push_back({colour, false, {piece.from}});
        m_strokes.back().points.push_back(piece.to);
    }
    void face(const std::vector<ZrGePoint3d>& corners) override
    {
        m_strokes.push_back({m_context.traits().trueColor(), true, corners});
    }
    bool wantsFaces() const override { return true; }

    ZrGiContextImp m_context{{.mode = kMainMode, .output = this}};
    ZrDbKeptPicture m_strokes;
};

// Those that come with the program name no application.
bool isOfModule(const ZrRxClass& aClass)
{
    return aClass.isDerivedFrom(ZrDbEntity::desc()) && aClass.appName() && *aClass.appName();
}
} // namespace

void takePicturesOfModules(ZrDbDatabase& drawing)
{
    ZrDbImpDatabase& content = *drawing.imp();
    ZrDbKeptPictures pictures;
    if (zr::settingOf(drawing, L"PROXYGRAPHICS")) {
        const ZrDbKeptPictures& before = zrdbKeptPictures(drawing);
        std::vector<bool> areOfModules(content.classCount());
        // Pictures kept already call for a pass even without module classes, or those of erased
        // objects would stay. With neither, there is nothing to change.
        bool areAny = !before.empty();
        for (std::uint32_t number = 1; number < content.classCount(); ++number)
            areAny |= areOfModules[number] = isOfModule(*content.classAt(number));
        if (!areAny)
            return;
        Recorder recorder;
        content.stubs().forEach([&](ZrDbStub& stub) {
            // The vector has one place for each class number, so a stub with a number beyond it
            // must not be looked up.
            if (stub.isErased() || stub.classIndex >= areOfModules.size())
                return;
            if (!areOfModules[stub.classIndex]) {
                if (const auto kept = before.find(stub.handle); kept != before.end())
                    pictures.insert(*kept);
            } else if (const ZrDbObjectPointer<ZrDbEntity> object(&stub); object) {
                pictures[stub.handle] = recorder.recorded(*const_cast<ZrDbEntity*>(object.object()));
            }
        });
    }
    zrdbKeepPictures(drawing, pictures);
}
