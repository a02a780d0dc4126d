// The gizmo of each document. Commands show one at the objects they change; in views into space one also
// stands at what the user has picked (GTAUTO), of the kind that DEFAULTGIZMO names.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <utility>

#include "base/listeners.h"
#include "gizmos/gizmo_placing.h"
#include "gizmos/ZrGzTransform.h"
#include "requests/ZrEdInputPointManager.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"
#include "selected/SSet.h"
#include "transients/transient_calls.h"

class ZrGzClassFactory
{
public:
    virtual ~ZrGzClassFactory() = default;
    virtual ZrGzGizmo* create() const = 0; // the caller's
};

// The kinds of gizmos, by name. Factories stay their owners'.
namespace ZrGzService
{
Zorv::ErrorStatus registerGizmo(const wchar_t* name, const ZrGzClassFactory* factory);
Zorv::ErrorStatus unregisterGizmo(const wchar_t* name);
Zorv::ErrorStatus createGizmo(const wchar_t* name, ZrGzGizmo*& gizmo);
} // namespace ZrGzService

class ZrGzManagerReactor
{
public:
    virtual ~ZrGzManagerReactor() = default;
    virtual void gizmoToBeDisplayed(ZrGzGizmo*) {}
    virtual void gizmoToBeHidden(ZrGzGizmo*) {}
};

// What the user reads while objects move along a gizmo; empty: the usual words.
struct ZrGzPromptScheme {
    ZrString moveAction, moveOption;
};

class ZrGzManager
{
public:
    ZrGzManager(); // of the current document
    ~ZrGzManager();
    ZrGzManager(const ZrGzManager&) = delete;
    ZrGzManager& operator=(const ZrGzManager&) = delete;

    Zorv::ErrorStatus getGizmo(const wchar_t* name, ZrGzGizmo*& gizmo); // one of each kind; the manager's
    // In the viewport that the user works in, wherever he goes. Another one has to be hidden before.
    Zorv::ErrorStatus show(ZrGzGizmo* gizmo);
    Zorv::ErrorStatus hide();
    ZrGzGizmo* current() const { return m_current; }
    void coverIcon() const; // of the coordinate system, where the gizmo stands on it

    void addReactor(ZrGzManagerReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrGzManagerReactor* reactor) { m_reactors.remove(reactor); }
    ZrGzPromptScheme& promptScheme() { return m_prompts; }
    GizmoAlignment& alignment() { return m_alignment; }

    // What the gizmo will change.
    const SSet& objects() const { return m_objects; }
    void setObjects(const SSet& objects);
    bool canScaleNonUniform(); // texts and circles can't

    // At the middle of these objects, or at their first selected part, as the user's settings turn it.
    void place(ZrGzGizmo& gizmo) const;
    void turn(ZrGzGizmo& gizmo) const; // that alone
    // The user has taken the gizmo to where it is. It stays there while the same objects are picked, and no
    // command runs that could change them.
    void keepPlace();
    void forgetPlace() { m_kept.reset(); }

    static void makeUsual(const ZrGzGizmo& gizmo); // its kind, for what is picked later (DEFAULTGIZMO)

    // What the user chose in the menu, and whoever asks him for something now has to do: see gizmo_menu.h.
    void setChoice(GizmoItem item) { m_choice = item; }
    GizmoItem takeChoice() { return std::exchange(m_choice, GizmoItem::None); }

    void doPickFirst(const SSet* picked); // null: nothing is, or a command begins
    void showDefault();

private:
    class PointFilter;

    std::map<ZrString, std::unique_ptr<ZrGzGizmo>> m_gizmos;
    ZrGzGizmo* m_current = nullptr;
    ZrTransientReplacer m_shown{ZrTransientReplacer::kFollows};
    std::unique_ptr<PointFilter> m_filter;
    ZrEdInputPointFilter* m_filterBefore = nullptr;
    ListenerList<ZrGzManagerReactor*> m_reactors;
    ZrGzPromptScheme m_prompts;
    GizmoAlignment m_alignment;
    SSet m_objects;
    struct KeptPlace {
        SSet objects;
        ZrGeMatrix3d frame;
    };
    std::optional<KeptPlace> m_kept;
    std::optional<bool> m_canScaleNonUniform;
    GizmoItem m_choice = GizmoItem::None;
};

ZrGzManager* zrgzManager(ZrApDocument* document, bool create); // null: there is none
ZrGzManager* currentGizmos();                                  // null without a document
ZrGzTransform* getActiveGizmo();      // that the current document shows; null: none of ours
void zredKeepGizmoVisible(bool keep); // nobody can hide it meanwhile
