// What a preview looks for and shows while it is in use. Objects of the drawing only look different
// meanwhile; what the command makes of them are copies that lie over it.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "cursor/ZrSupplementalCursorBadge.h"
#include "dragging/private/ZrDragStyleManager.h"
#include "dragging/ShownTogether.h"
#include "regeneration/highlight.h"
#include "requests/ZrEdInputPointManager.h"
#include "selection/ZrQueryEntity.h"
#include "selection/ZrSelectionPreview.h"
#include "transients/transient_calls.h"

class ZrSelectionPreviewManager : public ZrEdInputPointMonitor
{
public:
    explicit ZrSelectionPreviewManager(ZrSelectionPreview& owner);
    ~ZrSelectionPreviewManager() override;

    ZrSelectionPreviewOptions options;
    ZrSelectionPreviewMode mode;

    void start(); // the user begins to select; may be nested
    void end();
    void reset(); // nothing is shown until the next movement
    void update();
    // The outline that the user draws, in display coordinates.
    void follow(PickedWindow::Shape shape, const std::vector<ZrGePoint2d>& corners);
    void keysHaveChanged();
    void pointerHasLeft();
    void showHidden(bool on) { m_looks.showHidden(on); }
    bool isInterrupted(); // the pointer has gone on: what is being shown is outdated

    // For processSelection
    Zorv::ErrorStatus openEntity(ZrDbEntity*& entity, ZrDbObjectId id, bool openErased);
    Zorv::ErrorStatus add(std::unique_ptr<ZrDbEntity> entity, const ZrDbEntity* original);
    Zorv::ErrorStatus setStyle(const ZrDbEntity* entity, const ZrEdDragStyle& style);
    void setStyle(ZrDbObjectId id, const ZrEdDragStyle& style) { m_objects[id].style = style; }
    Zorv::ErrorStatus highlight(const ZrDbFullSubentPath& path, bool on);
    ZrDbObjectId originalOf(const ZrDbEntity* copy) const;

    void setError(const ZrString& message);

    const ZrGePoint3d& pointer() const { return m_place; } // world
    std::vector<ZrGePoint3d> outline() const;              // world, with the pointer
    bool selectionHasChanged = false;

private:
    using Part = std::tuple<ZrDbObjectId, ZrDb::SubentType, long long>; // all of the object: 0, 0
    struct Copy {
        std::unique_ptr<ZrDbEntity> entity;
        std::optional<ZrEdDragStyle> style; // none: as the preview's
    };
    // Several entities over the drawing, in a look of their own.
    struct Picture {
        std::unique_ptr<ZrDbEntity> entities;
        ZrTransientReplacer shown{ZrTransientReplacer::kFollows}; // goes before them
        void show(std::vector<std::unique_ptr<ZrDbEntity>> made);
    };

    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&) override;
    static bool timerIsDue(void* manager, unsigned long long id);
    void stopTimer();

    bool isInnermost() const;
    std::optional<SSet> search(); // none: nobody waits for the answer any more
    SSet& searchOutline(int flags, int mask);
    void process(SSet found, bool isForced);
    bool askCommand();
    void tellObjects(const SSet& now);
    void show(const SSet& objects, bool isSuspended);
    void mark(std::map<Part, ZrDbFullSubentPath> wanted);

    ZrSelectionPreview& m_owner;
    DestroyedDocWatcher m_document;
    zds_name m_set{}; // what processSelection gets
    int m_starts = 0;
    int m_depth = 0; // of commands inside each other

    ZrQueryEntity m_query;
    PickedWindow::Shape m_shape = PickedWindow::Box;
    std::vector<ZrGePoint2d> m_corners;
    unsigned long long m_timer = 0; // 0: doesn't run
    ZrGePoint3d m_seen, m_place;    // as the pointer lies, and where a point would be
    double m_scale = 0;             // the wheel leaves the point where it is, and takes objects away from it
    bool m_isKnown = false, m_isShifted = false;

    std::map<ZrDbObjectId, Copy> m_objects;
    std::vector<Copy> m_added;
    std::map<Part, ZrDbFullSubentPath> m_wanted;
    std::vector<ZrDbObjectId> m_told;

    struct Sample {                 // what one place of the pointer shows
        std::uint32_t lastLook = 0; // at the pointer, in milliseconds
        bool isInterrupted = false;
    };
    Sample m_sample;

    ZrDragStyleManager m_looks;
    std::map<Part, MarkedPath> m_marked;
    Picture m_plain, m_highlighted;
    ZrString m_shownError;
    std::optional<CursorBadgeScope> m_badge;
};

// Objects that the innermost preview hides behind its copies: searches find them where they are.
class PreviewedStayFound
{
public:
    PreviewedStayFound();
    ~PreviewedStayFound();
    PreviewedStayFound(const PreviewedStayFound&) = delete;
    PreviewedStayFound& operator=(const PreviewedStayFound&) = delete;

private:
    ZrSelectionPreviewManager* const m_preview;
};
