// LOFT: solids and surfaces through sections. The user sees the result while he chooses how they are joined.
#include <algorithm>
#include <utility>

#include "application/say.h"
#include "drawing/new_curves.h"
#include "hostui/command_dialogs.h"
#include "questions/questions.h"
#include "solidediting/picked_parts.h"
#include "solidediting/size_arrow.h"
#include "surfaces/bodies.h"
#include "surfaces/loft_settings.h"
#include "surfaces/message_names.h"
#include "surfaces/private/paths.h"
#include "surfaces/profiles.h"
#include "surfaces/shown_body.h"
#include "surfaces/smoothness.h"
#include "surfaces/surface_commands.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"

namespace
{
// LOFTNORMALS counts ruled skins, too.
ZrDbLoftOptions usualWishes()
{
    // The variable has one number more than the choice of normals, as 0 stands for ruled: 1
    // becomes 0 and 6 becomes 5. For a ruled skin the lower limit keeps the result from being -1.
    ZrDbLoftOptions wishes;
    const int normals = getSysVarInt(L"LOFTNORMALS");
    wishes.isRuled = normals == 0;
    wishes.normals = static_cast<zr::LoftWishes::Normals>(std::max(normals - 1, 0));
    wishes.startAngle = getSysVarReal(L"LOFTANG1");
    wishes.endAngle = getSysVarReal(L"LOFTANG2");
    wishes.startMagnitude = getSysVarReal(L"LOFTMAG1");
    wishes.endMagnitude = getSysVarReal(L"LOFTMAG2");
    return wishes;
}

// The reverse of usualWishes. A ruled skin is stored as 0, so the choice of normals beside it is
// not remembered.
void keepAsUsual(const zr::LoftWishes& wishes)
{
    setSysVarInt(L"LOFTNORMALS", wishes.isRuled ? 0 : wishes.normals + 1);
    setSysVarReal(L"LOFTANG1", wishes.startAngle);
    setSysVarReal(L"LOFTANG2", wishes.endAngle);
    setSysVarReal(L"LOFTMAG1", wishes.startMagnitude);
    setSysVarReal(L"LOFTMAG2", wishes.endMagnitude);
}

// Only a cancelled question is false. Enter keeps the angle and lets the next question follow,
// without touching the variable.
bool askSlope(unsigned question, double& angle, const wchar_t* variable)
{
    const Answer answer = ::askAngle({question, angle}, angle, {.kind = AngleKind::Slope});
    if (answer.isGiven())
        setSysVarReal(variable, angle);
    return !answer.isCancelled();
}

bool askMagnitude(unsigned question, double& magnitude, const wchar_t* variable)
{
    const bool isGiven =
        askNumber(question, magnitude, {.byDefault = magnitude, .notNegative = true}).isGiven();
    if (isGiven)
        setSysVarReal(variable, magnitude);
    return isGiven;
}

// Holds the sections and the wishes while the user chooses. What he changes, whether by an arrow,
// in the window or at the prompt, goes into m_wishes, and update() makes the body anew from there;
// finish() makes it once more, for the drawing. m_status tells how the latest attempt went, so a
// message about a failure must be given before the next one.
class Lofting final : ZrDbLoftCommandPreview
{
public:
    Lofting(std::vector<Profile> sections, const std::vector<OtherSections::Tip>& tips)
        : m_sections(std::move(sections))
    {
        // The sections are in place by now, which addTip needs in order to measure to the first
        // and the last of them.
        for (const OtherSections::Tip& tip : tips)
            addTip(tip);
    }

    void run()
    {
        for (;;) {
            show();
            // They live for one round, while the question is up, and are built anew after it,
            // since other settings may call for other arrows or none.
            const Arrows bendTheSkin = arrows();
            // Continuity and bulge have a meaning only where the skin goes on from a face or ends
            // in a point; otherwise the shorter question is put.
            const bool hasEdge = isEdge(m_sections.front()) || isEdge(m_sections.back()) || hasTip();
            const Answer answer =
                askWord(hasEdge ? Message::AskLoftWayAtEdges : Message::AskLoftWay, {.byDefault = L"Cross"});
            if (answer.is(L"Guides")) {
                m_guides = askProfiles(Message::AskLoftGuides, Takes::Lines);
                // Without guides the command ends and makes nothing; the same goes for the path
                // below.
                return m_guides.empty() ? void() : finish();
            }
            if (answer.is(L"Path")) {
                m_path = askPath(Message::AskLoftPath, m_sections);
                return m_path ? finish() : void();
            }
            if (answer.is(L"Ruled") || answer.is(L"Cross")) {
                // Cross takes the wishes as they stand, so the skin is still ruled if the settings
                // say so. Ruled overrides them for this loft alone and is not stored.
                m_wishes.isRuled |= answer.is(L"Ruled");
                return finish();
            }
            if (answer.is(L"MOde") || answer.is(L"CONtinuity") || answer.is(L"Bulge")) {
                // False from either means cancelled and ends the command. Otherwise the next round
                // shows the change.
                if (!(answer.is(L"MOde") ? askModeAgain(m_sections) : askEnds(answer.is(L"CONtinuity"))))
                    return;
                continue;
            }
            if (!answer.is(L"Settings"))
                return;
            // The window needs a host that offers it and a moment at which it may open. Accepting
            // finishes the loft at once, while closing it otherwise returns to the question. The
            // prompts, in contrast, return to the question when answered and end the command when
            // cancelled.
            if (ZrApHostDialogLoftSettings::instance()->isAvailable() && zredIsModalUiAllowed()) {
                if (askInWindow())
                    return finish();
            } else if (!askSettings()) {
                return;
            }
        }
    }

private:
    using Arrows = std::vector<std::unique_ptr<SizeArrow>>;

    // From the first and the last section in the direction in which the skin leaves them, as long as it keeps
    // that.
    Arrows arrows()
    {
        Arrows arrows;
        // The share is a reference into m_wishes, since the arrow keeps it after this call. With a
        // unit of 10 and a share of 0.5 the arrow is 5 long; pulled to 8, it makes the share 0.8.
        // If no skin can be made so, the share returns to 0.5, and the arrow is told 5 again.
        const auto add = [&](const Profile& section, const zr::Sight& from, double unit, double& share) {
            arrows.push_back(std::make_unique<SizeArrow>(
                section.source, from, unit * share, [this, unit, &share](double size) {
                    const double before = std::exchange(share, size / unit);
                    if (!update())
                        share = before;
                    return unit * share;
                }));
        };
        // The unit for the bulge at edges. Where the middles of both sections coincide it is 0 and
        // could not be divided by, so those arrows are left out.
        const double length = m_sections.front().middle().distanceTo(m_sections.back().middle());
        const bool hasDraft = !m_wishes.isRuled && m_wishes.normals == zr::LoftWishes::Draft && length > 0;
        // Asking for the handles makes use of the whole recipe, so it is done once for both ends,
        // and only if the angles count.
        const std::vector<zr::SizeHandle> drafts =
            hasDraft ? zr::sizeHandles(surface()) : std::vector<zr::SizeHandle>();
        for (const bool isStart : {true, false}) {
            const Profile& section = isStart ? m_sections.front() : m_sections.back();
            zr::BlendEnd& end = isStart ? m_wishes.start : m_wishes.end;
            // An end gets one arrow at most. A tip goes first, then an edge whose face is
            // continued, and last the draft.
            if (const auto& tip = isStart ? m_wishes.startTip : m_wishes.endTip) {
                if (const ZrGeVector3d aside = outOfTip(*tip);
                    end.smoothness != zr::Smoothness::Touches && !aside.isZeroLength())
                    add(section, {*tip, aside.normal()}, aside.length() / end.bulge, end.bulge);
            } else if (isEdge(section) && end.smoothness != zr::Smoothness::Touches && length > 0) {
                add(section, outOfFace(section), length, end.bulge);
            } else if (drafts.size() == 2) {
                // From here on this name is the index of the end, 0 or 1, and hides the BlendEnd
                // above. The arrow's function keeps a copy of it.
                const int end = isStart ? 0 : 1;
                const zr::SizeHandle& handle = drafts[static_cast<std::size_t>(end)];
                arrows.push_back(std::make_unique<SizeArrow>(
                    section.source, handle.from, handle.at - handle.from, directionOf(section),
                    [this, end](const ZrGeVector3d& way) { return lean(end, way); }));
            }
        }
        return arrows;
    }

    // As far as the skin keeps that direction. Null vector: it runs straight there.
    ZrGeVector3d outOfTip(const ZrGePoint3d& tip) const
    {
        // Compared exactly, so this finds only a handle that starts at the very point of the tip.
        for (const zr::SizeHandle& each : zr::sizeHandles(surface()))
            if (each.from == tip)
                return each.at - tip;
        return {};
    }

    // The skin leaves the first or the last section that way now, and keeps it as far. It answers how it
    // does.
    ZrGeVector3d lean(int end, const ZrGeVector3d& way)
    {
        // Reads the handle from the present wishes at each call, so the same function measures
        // before and after the change.
        const auto now = [&] {
            const zr::SizeHandle handle = zr::sizeHandles(surface())[static_cast<std::size_t>(end)];
            return handle.at - handle.from;
        };
        const ZrDbLoftOptions before = m_wishes;
        // The handle is moved by the difference from where it is now. The 1 skips the number that
        // surface() puts ahead of the wishes.
        const zr::LoftWishes wanted =
            zr::wishesOf(zr::withHandleMoved(surface(), end, way - now()).numbers, 1);
        // Only these four are taken over. The tips, the normals and the rest are not the arrow's
        // to change.
        m_wishes.startAngle = wanted.startAngle;
        m_wishes.endAngle = wanted.endAngle;
        m_wishes.startMagnitude = wanted.startMagnitude;
        m_wishes.endMagnitude = wanted.endMagnitude;
        if (!update())
            m_wishes = before;
        // Measured again, as the skin may not follow the pointer exactly, or not at all if the
        // wishes were put back.
        return now();
    }

    // At the middle of its first curve, where the arrow stands.
    static ZrGeVector3d directionOf(const Profile& section)
    {
        const ZrGeCurve3d& curve = *section.line().front();
        return curve.derivative(curve.interval().lowerBound() + curve.interval().length() / 2, 1).normal();
    }

    // That the section bounds, from its middle on.
    static zr::Sight outOfFace(const Profile& section)
    {
        // A section whose source has no shape, or whose edge bounds no face, gives an empty sight.
        const zr::SharedShape shape = shapeOfAny(section.source);
        const std::vector<int> faces = shape ? facesAtEdge(*shape, section.edge) : std::vector<int>();
        if (faces.empty())
            return {};
        const zr::Sight inwards = zr::shapeKernel()->intoFace(shape, section.edge, faces.front());
        // The kernel points into the face; the skin goes on across the edge, away from it, hence
        // the minus.
        return {inwards.point, -inwards.direction};
    }

    // With an area the section counts as a closed profile, even if it was picked as an edge.
    static bool isEdge(const Profile& section) { return section.isEdge() && !section.area; }

    // How the skin goes on from the faces there. False: cancelled.
    bool askEnds(bool wantsContinuity)
    {
        const auto ask = [&](const Profile& section, zr::BlendEnd& end, unsigned smoothness, unsigned bulge) {
            // The end is told by its address, so the function must be given the members of
            // m_wishes and not copies.
            const bool hasOwnTip = &end == &m_wishes.start ? !!m_wishes.startTip : !!m_wishes.endTip;
            // An end that has neither a face nor a tip has nothing to ask and passes as answered.
            return (!isEdge(section) && !hasOwnTip) ||
                   (wantsContinuity
                        ? askSmoothness(smoothness, end.smoothness)
                        : askNumber(bulge, end.bulge, {.byDefault = end.bulge, .notNegative = true})
                              .isGiven());
        };
        // Cancelling at the first section skips the question for the last.
        return ask(m_sections.front(), m_wishes.start, Message::AskLoftStartSmoothness,
                   Message::AskLoftStartBulge) &&
               ask(m_sections.back(), m_wishes.end, Message::AskLoftEndSmoothness, Message::AskLoftEndBulge);
    }

    // At the end to which it lies nearer, if that is free.
    void addTip(const OtherSections::Tip& tip)
    {
        // With the sections at heights 0 and 10, a tip at 2 goes to the start; a second one at 3
        // goes to the end, although it is nearer to the start, because that is taken. A tip just
        // as far from both goes to the end.
        const bool isAtStart =
            !m_wishes.startTip && (m_wishes.endTip || tip.place.distanceTo(m_sections.front().middle()) <
                                                          tip.place.distanceTo(m_sections.back().middle()));
        (isAtStart ? m_wishes.startTip : m_wishes.endTip) = tip.place;
        // Kept beside the place so that the recipe can name the point object: 0 is the start and 1
        // the end, as in surface().
        m_points[isAtStart ? 0 : 1] = tip.point;
    }
    bool hasTip() const { return m_wishes.startTip || m_wishes.endTip; }

    // False: all is as before.
    bool askInWindow()
    {
        std::vector<ZrDbLoftProfileData> data(m_sections.begin(), m_sections.end());
        ZrArray<ZrDbLoftProfileData*> sections, guides;
        // The array holds pointers into the vector, so the vector must be complete by now and must
        // not grow while the window is open.
        for (ZrDbLoftProfileData& each : data)
            sections.append(&each);
        // The window writes straight into m_wishes and redraws through this object, so the former
        // wishes are needed to undo what it did.
        const ZrDbLoftOptions before = m_wishes;
        ZrApLoftSettingsDialogParams question(&sections, &guides, nullptr, &m_wishes, this);
        const bool isAccepted = askInDialog<ZrApHostDialogLoftSettings>(question);
        if (isAccepted)
            keepAsUsual(m_wishes);
        else
            m_wishes = before;
        return isAccepted;
    }

    // False: cancelled.
    bool askSettings()
    {
        // The order carries the meaning: the place of a word is the number stored in LOFTNORMALS,
        // and one less is the choice of normals. sMooth is stored as 1 and chosen as 0.
        static constexpr const wchar_t* forms[] = {L"Ruled", L"sMooth", L"Start", L"End",
                                                   L"Both",  L"All",    L"Draft"};
        const Answer answer = askWord(Message::AskLoftNormals,
                                      {.byDefault = forms[m_wishes.isRuled ? 0 : m_wishes.normals + 1]});
        if (!answer.isOption())
            return false;
        const int form = answer.placeIn(forms);
        // Enter gives the default, which is the present form, and then the variable is left alone.
        if (form != (m_wishes.isRuled ? 0 : m_wishes.normals + 1))
            setSysVarInt(L"LOFTNORMALS", form);
        m_wishes.isRuled = form == 0;
        m_wishes.normals = static_cast<zr::LoftWishes::Normals>(std::max(form - 1, 0));
        // A ruled skin has neither draft angles nor the question whether it closes.
        if (m_wishes.isRuled)
            return true;
        if (m_wishes.normals == zr::LoftWishes::Draft && !askDraft())
            return false;
        const Answer closes =
            askWord(Message::AskLoftClosed, {.byDefault = m_wishes.isClosed ? L"Yes" : L"No"});
        if (closes.isOption())
            m_wishes.isClosed = closes.is(L"Yes");
        return closes.isOption();
    }

    // The answers are stored one by one, so those given before a cancelled question remain the
    // usual ones.
    bool askDraft()
    {
        return askSlope(Message::AskLoftStartAngle, m_wishes.startAngle, L"LOFTANG1") &&
               askMagnitude(Message::AskLoftStartMagnitude, m_wishes.startMagnitude, L"LOFTMAG1") &&
               askSlope(Message::AskLoftEndAngle, m_wishes.endAngle, L"LOFTANG2") &&
               askMagnitude(Message::AskLoftEndMagnitude, m_wishes.endMagnitude, L"LOFTMAG2");
    }

    // One section without an area is enough to make the whole loft a surface.
    bool isSolid() const
    {
        return std::ranges::all_of(m_sections,
                                   [](const Profile& section) { return section.area != nullptr; });
    }

    // Null on failure, with the reason left in m_status for show() and finish().
    std::unique_ptr<ZrDb3dSolid> solid()
    {
        // The path and the guides go into a copy. They are borrowed from m_path and m_guides,
        // which must outlive the call, and m_wishes stays free of them.
        zr::LoftWishes wishes = m_wishes;
        if (m_path)
            wishes.path = {m_path.curve.get()};
        for (const Profile& guide : m_guides)
            wishes.guides.push_back(guide.line());
        std::vector<const ZrDbRegion*> areas;
        for (const Profile& section : m_sections)
            areas.push_back(section.area.get());
        auto solid = std::make_unique<ZrDb3dSolid>();
        m_status = solid->loft(areas, wishes);
        return m_status == Zorv::eOk ? std::move(solid) : nullptr;
    }

    // The recipe for the present choice, used for the preview, the handles and the surface itself.
    // Its numbers are the direction of the path, the wishes, and without tips the smoothness and
    // bulge of both ends. Whoever reads them by place relies on this order.
    zr::SurfaceRecipe surface() const
    {
        zr::SurfaceRecipe surface{zr::SurfaceRecipe::Lofted, zr::numbersOf(m_wishes), {}};
        surface.numbers.insert(surface.numbers.begin(), m_path.isReversed ? 1. : 0.);
        for (const zr::BlendEnd* const end : {&m_wishes.start, &m_wishes.end})
            if (!hasTip()) // else they are known already
                surface.numbers.insert(surface.numbers.end(),
                                       {static_cast<double>(end->smoothness), end->bulge});
        for (std::size_t i = 0; i < m_sections.size(); ++i) {
            std::vector<zr::SurfaceSource> parts = m_sections[i].joined;
            parts.insert(parts.begin(), sourceOf(m_sections[i]));
            for (zr::SurfaceSource& part : parts) {
                part.line = static_cast<int>(i) + 1;
                surface.sources.push_back(part);
            }
        }
        for (const Profile& guide : m_guides)
            surface.sources.push_back(sourceOf(guide, zr::SurfaceSource::Guide));
        if (m_path)
            surface.sources.push_back(sourceOf(m_path));
        // The last number says which end the point belongs to, as with only one tip the place in
        // the list would not tell.
        for (const int end : {0, 1})
            if (!m_points[end].isNull())
                surface.sources.push_back(
                    {m_points[end], zr::SurfaceSource::Mark, zr::SurfaceSource::whole, end});
        return surface;
    }

    zr::ShapeResult skin() const { return zr::shapeOf(surface()); }

    // With lids over its ends, as closed sections may be bent, such as those of a propeller that lie on
    // cylinders. Null: an end is open, or he wants surfaces.
    zr::SharedShape filled(const zr::SharedShape& skin) const
    {
        // Parts of other objects are excluded, so a loft between edges or faces remains a surface.
        const bool hasParts = std::ranges::any_of(m_sections, &Profile::isPart);
        if (!skin || !closedCurvesMakeSolids() || hasParts)
            return nullptr;
        std::vector<zr::SharedShape> sheets{skin};
        const auto close = [&](const Profile& end, bool hasTip) {
            // A tip has already shut its end, and a skin that runs back to its first section has
            // no ends to cover.
            if (!hasTip && !m_wishes.isClosed)
                sheets.push_back(zr::shapeKernel()->patchedLine(end.line()).shape);
        };
        close(m_sections.front(), m_wishes.startTip.has_value());
        close(m_sections.back(), m_wishes.endTip.has_value());
        // A lid that can't be made is null and means that the end is open. The skin alone is then
        // added as a surface.
        const bool isShut = std::ranges::all_of(sheets, [](const auto& sheet) { return sheet != nullptr; });
        return isShut ? zr::shapeKernel()->solidWithin(sheets).shape : nullptr;
    }

    // Makes the body from the present wishes and shows it. On false the arrows put the former
    // wishes back, so nothing else may be changed here but m_status and what is shown.
    bool update() override
    {
        if (!isSolid()) {
            const zr::ShapeResult made = skin();
            m_status = made.status;
            return m_shown.show(made.shape);
        }
        const std::unique_ptr<ZrDb3dSolid> made = solid();
        return made && m_shown.show(made->shape());
    }

    void show()
    {
        if (update())
            return;
        // Otherwise the body of the former wishes would stay in view and pass for the result of
        // the new ones.
        m_shown.hide();
        if (m_status == Zorv::eNothingThere) // as between both ends of a bent pipe
            return say(Message::SectionsNeedPath);
        // The status is judged by the first section. If that yields no reason, the general message
        // is used.
        const FailureText reason = reasonFor(m_sections.front(), m_status);
        say((reason ? reason : Message::CannotLoft).message); // no failure yet
    }

    // Makes everything afresh, since the guides and the path are known only now and were not part
    // of what was shown.
    void finish()
    {
        m_shown.hide();
        std::vector<ZrDbObjectId> made;
        const auto take = [&](ZrDbObjectId body) {
            if (!body.isNull())
                made.push_back(body);
        };
        if (!isSolid()) {
            const zr::ShapeResult whole = skin();
            m_status = whole.status;
            // A closed skin becomes one solid without a recipe; otherwise the surface is added
            // along with its recipe, which lets it follow its sections.
            const zr::SharedShape body = filled(whole.shape);
            if (body)
                take(addBody(body));
            else
                made = addSurface(whole.shape, surface());
        } else if (std::unique_ptr<ZrDb3dSolid> body = solid()) {
            // Noted before the owner is moved away. It is used only if the drawing took the solid.
            const ZrDb3dSolid* const added = body.get();
            if (addToDrawing(std::move(body)))
                take(added->objectId());
        }
        tellIfCornersAreRounded(m_guides, made);
        // What the path and the guides were made of goes to finishOne along with the sections, so
        // that it deals with all the sources in one place.
        std::vector<ZrDbObjectId> paths{m_path.used()};
        for (const Profile& guide : m_guides)
            paths.push_back(guide.used());
        finishOne(m_sections, made, std::move(paths), reasonFor(m_sections.front(), m_status));
    }

    std::vector<Profile> m_sections;
    std::vector<Profile> m_guides;
    // Like the guides, it is set just before finish(), so the preview runs through the sections
    // alone.
    Path m_path;
    ZrDbObjectId m_points[2]; // at its tips; null: none
    ZrDbLoftOptions m_wishes = usualWishes();
    ShownBody m_shown;
    Zorv::ErrorStatus m_status = Zorv::eOk; // of what was made last
};

void tellThatHolesAreClosed(const std::vector<Profile>& sections)
{
    // A face with a second loop has a hole. This counts the sections that have one, not the holes:
    // an area with three of them counts as 1.
    const auto hasHoles = [](const Profile& section) {
        return section.area && section.area->shape() &&
               std::ranges::any_of(section.area->shape()->tables().faces,
                                   [](const auto& face) { return face.loops.size() > 1; });
    };
    if (const auto count = std::ranges::count_if(sections, hasHoles); count > 0)
        sayLoss(Message::LoftClosesHoles, static_cast<int>(count));
}
} // namespace

void loftCommand()
{
    OtherSections others;
    std::vector<Profile> sections = askProfiles(Message::AskLoftSections, Takes::OpenToo, &others);
    // Points count towards the two that are needed, so one section and one tip will do. Without a
    // section the command ends silently, even if points were picked.
    if (sections.empty() || sections.size() + others.tips.size() < 2)
        return sections.empty() ? void() : say(Message::TooFewSections);
    // Must come before the sections are moved into the loft, which leaves this list without them.
    tellThatHolesAreClosed(sections);
    Lofting(std::move(sections), others.tips).run();
}
