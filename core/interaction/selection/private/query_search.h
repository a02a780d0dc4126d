#pragma once

#include <functional>
#include <optional>
#include <set>

#include "selected/ZrRolloverEntityChain.h"
#include "selection/private/selection_view.h"
#include "selection/private/shapes.h"
#include "selection/ZrQueryEntity.h"
#include "spaceviews/SpaceModel.h"

class BehindFaces;

ZrDbObjectId spaceOf(const SelectionView& view);

void followDrawing(); // objects and faces that have changed lately are found as they are now

struct ZrQueryEntity::Search {
    SSet found;
    ZrRejEntHandler rejects;
    SelectorPtr selector;
    int limit = -1;
    const SSet* selected = nullptr; // before this search, whose answer comes to it or leaves it
    bool adds = true;

    int flags = 0;
    int mask = 0;
    bool hasPassedNewer = false;
    bool hasPassedHidden = false;
    int groups = 0; // that were found by their members

    // Viewports of a layout through which objects of the model were found, and where theirs begin.
    struct Through {
        ZrDbObjectId viewport;
        int firstPlace;
    };
    std::vector<Through> through;
    // By a mask of its own, of what a pick meets: all that the segment has drawn before that place.
    struct {
        Vrel::Segment segment = 0;
        std::uint32_t end = 0;
    } masked;
    bool takesTextGaps = false;
    std::uint32_t kindBefore = ~0u;        // of the last object, as most are of the same
    bool isText = false;                   // that kind
    std::optional<bool> hasLettersOnLines; // the drawing, in its linetypes; null: nobody had to know
    ZrRolloverEntityChain hint;            // what stood out for the user when he clicked
    std::optional<LocalPoint> typedAt;     // where a place was typed
    bool (*isOutdated)() = nullptr;        // null: the search is made for an answer
    bool hasGivenUp = false;
    bool givesUp();                      // and forgets what it has found
    ZorvVectorIterator vectors;          // of the object that is being tested
    std::optional<long long> toldMarker; // of that object, by somebody who was asked about it

    void begin(int queryFlags, int rejectMask);
    bool passes(ZrDbObjectId entity, LNSEL_TYP type);
    bool comesWithGroup(ZrDbObjectId member); // or as the boundary of a hatch
    bool staysOut(ZrDbObjectId member);       // as it is frozen, or in another space
    void walk(ZrDbObjectId block, LNSEL_TYP type);
    SSet& copy(const SSet& set, LNSEL_TYP type);

    ZrQueryEntity& owner;
    explicit Search(ZrQueryEntity& owner) : owner(owner) {}

    // The search in the current viewport and, from the sheet of a layout, in the model behind its viewports.
    using Places = std::vector<ZrGePoint2d>; // display coordinates
    using SearchView = std::function<void(const SelectionView& view, const Places& places)>;
    void everywhere(const Places& places, const SearchView& search);
    bool areaOf(const SelectionView& view, const Places& corners, apbox& box) const; // of a window
    void throughViewports(const SelectionView& sheet, const Places& places, const SearchView& search);

    // Objects whose graphics may meet the box, in drawing order.
    struct Candidate {
        ZrDbStub* entity;
        Vrel::Segment segment;   // its graphics
        bool isInside = false;   // they are seen, and the box holds all of them
        bool isAtBorder = false; // of a shape that QueryFlag::Exact wants
        bool isAround = false;   // they may cover the box
        operator ZrDbStub*() const { return entity; }
    };
    std::vector<Candidate> candidates(const SelectionView& view, const apbox& box,
                                      const Places& border = {}) const;
    void leaveOutMasked(const SelectionView& view, const apbox& box, std::vector<Candidate>& met);
    void lookFor(const Shape& shape);
    bool hasTextGaps(ZrDbStub* entity);
    bool takesTextsOf(const SelectionView& view, ZrDbStub* entity, Shape& shape);
    bool meets(const SelectionView& view, ZrDbStub* entity, Shape& shape);
    bool meets(const SelectionView& view, const Candidate& candidate, Shape& shape);
    Verdict goToDecidingStroke(const SelectionView& view, Shape& shape, bool& isSeen); // the next one
    bool holdsLineWithLetters(const SelectionView& view, const Candidate& candidate, Shape& shape);
    bool meets(const SelectionView& view, const Candidate& candidate, Shape& shape, const BehindFaces& hidden,
               bool crosses);
    // For QueryFlag::Exact, where the strokes of a far view are too few to tell. The border begins and ends
    // at the same corner, but for a fence, which learns where it is crossed.
    bool reachesCurve(const SelectionView& view, const Candidate& candidate, const Places& border,
                      Fence* fence = nullptr);
    void addHidden(const SelectionView& view, const BehindFaces& hidden, const apbox& box,
                   std::vector<Candidate>& under);
    ent_id entry(ZrDbObjectId entity); // with the way to the vector that was met
    void goToTextOf(ZrDbObjectId symbol);
    bool wantsInner() const { return flags & (QueryFlag::RecordsNesting | QueryFlag::LeafOnly); }
    void goToInnerOnTop(const SelectionView& view, ZrDbStub* entity, Shape& shape); // from where it is met
    ent_id entry(const SpaceModel::Owner& face);
    void take(const ent_id& entry);

    // Parts, where they are asked for and the entity has some. `entry` is the whole one; null: none is met.
    bool takesParts(ZrDbObjectId entity) const; // not the whole
    ent_id partsMet(const SelectionView& view, const ent_id& entry, Shape& shape);
    ent_id partTyped(const std::vector<ZrDbStub*>& under);
    ent_id metInSpace(const SelectionView& view, ZrDbStub* entity, const apbox& box); // QueryFlag::InSpace
    bool isBehindOthers(const SelectionView& view, ZrDbStub* entity, const apbox& box) const; // in a pick
    ent_id crossedInSpace(const SelectionView& view, ZrDbStub* entity, const apbox& box);
    ent_id wholeInSpace(ZrDbStub* entity); // by the marker that its application tells
    // What comes with those found, as PICKSTYLE wants it: the other members of groups, and what hatches
    // follow.
    void addGroups();
    void countGroups(); // of what is found already
    // Of those that aren't found yet.
    using VisitCompanion = std::function<void(ZrDbObjectId companion, const SelectorPtr& record)>;
    void forEachBoundary(const VisitCompanion& visit);
    void forEachMember(const VisitCompanion& visit);
    bool wantsGroups() const;
    std::vector<SSet> offers(const SSet& under); // what DoWhichPick shows one after the other
    const SSet* choose(const std::vector<SSet>& offers) const;
    // That one is picked first, also where others lie over it; and the part of it that stood out.
    void bringForwardHinted(std::vector<ZrDbStub*>& under) const;
    void bringForwardTyped(std::vector<ZrDbStub*>& under) const;
    // In views in space the nearest is picked, if the user wants it (3DSELECTIONMODE).
    void sortByDepth(const SelectionView& view, const apbox& box, std::vector<ZrDbStub*>& under) const;
    bool meansSeen() const;                   // by a click, which goes to what is seen there
    const SelectorPoint* clickOnSeen() const; // null: it is another search
    std::vector<subent_id> meantByPick(const SelectionView& view, const ZrDbEntity& entity,
                                       const std::vector<subent_id>& parts, Shape& shape);
    SpaceModel::Owner ownerOfFace(const SelectionView& view, const apbox& box) const;
    SpaceModel::Owner ownerOfFaceAt(const SelectionView& view, const LocalPoint& typed) const;
    void pick(const SelectionView& view, const ZrGePoint2d& place, const apbox& box);
    // False: nothing lies there.
    bool pickAmong(const SelectionView& view, CrossingBox& shape, const std::vector<ZrDbStub*>& under);
    void pickFace(const SelectionView& view, const apbox& box);
    void area(const SelectionView& view, Shape& shape, LNSEL_TYP type);
    void fence(const SelectionView& view, const Places& places, Fence& shape);
    void near(const SelectionView& view, const std::vector<SeenWay>& path);
};
