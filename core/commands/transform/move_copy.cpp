// MOVE, STRETCH and COPY: objects go the way between two points.
#include <algorithm>
#include <vector>

#include "application/alerts.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/multilines/mline_meetings.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbProxyObject.h"
#include "geometry/plane.h"
#include "gizmos/ZrGzTransform.h"
#include "input/ZrEdCompletable.h"
#include "questions/questions.h"
#include "requests/edit_requests.h"
#include "requests/prompts.h"
#include "selection/message_names.h"
#include "selection/selection_update.h"
#include "selection/ZrEidSelHandler.h"
#include "throat/exported_lookup.h"
#include "throat/LongChange.h"
#include "transform/edit_commands.h"
#include "transform/edit_telemetry.h"
#include "transform/followed_question.h"
#include "transform/gizmo_on_objects.h"
#include "transform/last_values.h"
#include "transform/message_names.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"
#include "viewports/OtherUcs.h"

namespace
{

// The way that a layout's user went last with the command.
struct KeptWay {
    // Pointers to one getter and its setter, so that Displacement can read and store the way of
    // MOVE, COPY or STRETCH without knowing which command it serves.
    const ZrGeVector3d& (ZrDbLayoutLastData::*get)() const;
    void (ZrDbLayoutLastData::*set)(const ZrGeVector3d&);
};
constexpr KeptWay moveWay{&ZrDbLayoutLastData::lastMoveDisp, &ZrDbLayoutLastData::setLastMoveDisp};
constexpr KeptWay copyWay{&ZrDbLayoutLastData::lastCopyDisp, &ZrDbLayoutLastData::setLastCopyDisp};
constexpr KeptWay stretchWay{&ZrDbLayoutLastData::lastStretchDisp, &ZrDbLayoutLastData::setLastStretchDisp};

// Holds the two questions of a displacement and the vector that comes of them. askBase() must come
// first: it decides whether the way itself is typed, and question() and ask() depend on that.
// After ask(), way holds the result, matrix() makes a translation of it, and keep() stores it for
// the next time.
class Displacement
{
public:
    // The last way is read here, once, so the default stays the same for the whole command, even
    // where COPY asks again and again.
    Displacement(const KeptWay& kept, unsigned long dragFlags, ObjectChange change)
        : m_kept(kept), m_last((lastValues().*kept.get)()), m_purpose{kDragMoveCopy, dragFlags},
          m_change(change)
    {
    }

    // The first point. The option Displacement, and Enter, ask for the way itself. False: neither was
    // answered.
    bool askBase(unsigned message, Answer& answer)
    {
        // Tells whether the answer had a z of its own. firstPointAsWay() needs that later, if the
        // second question is answered with Enter.
        unsigned how = 0;
        answer = askPoint(message, m_base, {.onlyMeasures = true, .how = &how});
        m_hasHeight = how & InputResult::HasZ;
        m_isTyped = answer.isNothing() || answer.is(L"Displacement");
        // A typed way has no first point, so the origin in the user's plane stands in for it: the
        // vector from there to the answer is the answer itself.
        if (m_isTyped)
            m_base = inUsersPlane({});
        return m_isTyped || answer.isGiven();
    }

    // For the second point, or the way.
    Question question(unsigned message) const
    {
        // The way is kept in world axes but offered in the user's, in which he would type it.
        const UserVector shown = UserVector::fromWorld(m_last);
        return m_isTyped ? Question(ZrString::format(rcCoreMsg(Message::AskDisplacement), shown.x, shown.y,
                                                     shown.z),
                                    rcCoreOptions(message))
                         : Question(message);
    }

    // Enter: the first point is the way, or the last one again; a row stays where it is seen.
    Answer ask(SSet& objects, const Question& question, bool copies, const TransformDrag::Places& places = {})
    {
        // The starting value, for the case that read accepts no point: the last way if it is
        // typed, else a zero vector.
        way = m_isTyped ? m_last : ZrGeVector3d();
        // Each point accepted while the objects follow overwrites way, so the last one remains
        // after the question. It is measured from m_base, not from the previous answer, so several
        // copies count from the same first point.
        const auto read = [&](Reading& input, ZrGeMatrix3d& matrix) {
            if (LocalPoint point; input.nextPoint(point)) {
                way = inWorld(point - m_base);
                matrix = ZrGeMatrix3d::translation(way);
            }
        };
        const Answer answer = askWhileFollowing(question, objects, m_base, read,
                                                {.purpose = m_purpose,
                                                 .change = m_change,
                                                 .places = places,
                                                 .originalsStay = copies,
                                                 .control = kPoint});
        // On Enter, way may still hold the vector to where the cursor happened to be, so it must
        // be set afresh.
        if (answer.isNothing() && !places)
            way = m_isTyped ? m_last : firstPointAsWay();
        return answer;
    }

    // For a first point that comes from the gizmo and not from the answer. m_isTyped stays as
    // askBase() left it.
    void setBase(const ZrGePoint3d& world) { m_base = LocalPoint::fromWorld(world); }
    ZrGeMatrix3d matrix(double times = 1) const { return ZrGeMatrix3d::translation(way * times); }
    void keep() const { keepLast(m_kept.get, m_kept.set, way); }
    bool isTyped() const { return m_isTyped; }

    ZrGeVector3d way; // in the world

private:
    // The elevation at which points are drawn is no part of it.
    ZrGeVector3d firstPointAsWay() const
    {
        LocalVector local = m_base - inUsersPlane({});
        // The height is dropped unless the user gave one: 5,3 becomes the way 5,3,0 in his axes.
        if (!m_hasHeight)
            local.z = 0;
        return inWorld(local);
    }

    // A reference, so what is passed to the constructor must outlive this object. The constants
    // above do.
    const KeptWay& m_kept;
    const ZrGeVector3d m_last;
    const DragPurpose m_purpose;
    const ObjectChange m_change;
    LocalPoint m_base;
    bool m_isTyped = false, m_hasHeight = false;
};

// Each object takes the change as it was selected.
class OneByOne : public ZrSSUpdCallback
{
public:
    // The set is held by reference and must outlive the callback. The matrix is copied, since
    // move() passes a temporary.
    OneByOne(const SSet& objects, const ZrGeMatrix3d& matrix, ObjectChange change)
        : m_objects(objects), m_matrix(matrix), m_change(change)
    {
    }
    // Returning 0 leaves the object to the ordinary change by the matrix, while Done says that it
    // has been dealt with here.
    int docallback(ZrDbObjectId original, ZrDbEntity* entity) const override
    {
        // Which points were picked is known to the set, not to the entity, so its entry is looked
        // up by id. The index goes straight into at(), so original must be a member of m_objects.
        const ent_id& picked = m_objects.at(m_objects.find(original));
        if (picked.hasParts() && isStretchedWhole(picked)) // they go as MOVE takes them
            return 0;
        m_change(*entity, picked, m_matrix);
        return Done;
    }

private:
    const SSet& m_objects;
    const ZrGeMatrix3d m_matrix;
    const ObjectChange m_change;
};

// Single points of some objects can't be moved as the user sees them. False: nothing is left.
bool leaveOutWhatCantStretch(EditedObjects& objects)
{
    // Gathers first and deletes afterwards, so that the set isn't changed while it is walked. An
    // object that can't be opened stays in. The message gets the number left out, and sayOfRest()
    // hears whether something remains.
    const auto leaveOut = [&](FailureText message, const auto& isOut) {
        std::vector<ent_id> out;
        for (const ent_id& each : objects)
            if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity); entity && isOut(*entity))
                out.push_back(each);
        for (const ent_id& each : out)
            objects.del(each, true);
        if (!out.empty())
            sayOfRest(!objects.is_empty(), message, static_cast<int>(out.size()));
    };
    const ZrGeVector3d up = inWorld(localUp);
    // Codirectional, not merely parallel: a dimension whose normal points the opposite way is left
    // out too.
    leaveOut(Message::TiltedDimensionsStay, [&](const ZrDbEntity& entity) {
        const auto* const dimension = ZrDbDimension::cast(&entity);
        return dimension && !dimension->normal().isCodirectionalTo(up);
    });
    leaveOut(Message::UnknownObjectsStay,
             [](const ZrDbEntity& entity) { return ZrDbProxyEntity::cast(&entity) != nullptr; });
    return !objects.is_empty();
}

// Blocks and circles go only with the one point that they have.
bool areReachedByStretch(const EditedObjects& objects)
{
    // One reached object is enough. move() asks this after the questions but before the update, so
    // a stretch that would reach nothing ends with a message instead.
    for (const ent_id& each : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            entity && isReachedByStretch(*entity, each))
            return true;
    return false;
}

// Points are told one by one, whatever group theirs is in.
bool selectToStretch(EditedObjects& objects)
{
    return objects.select(L"g") && leaveOutWhatCantStretch(objects);
}

// Polylines of one tilted plane are stretched in it: their points can't leave it.
void useCommonPlane(const EditedObjects& objects, OtherUcs& ucs)
{
    const ZrGeVector3d up = inWorld(localUp);
    std::optional<ZrGePlane> common;
    // The first object that isn't a polyline, isn't tilted against the user's plane or isn't
    // parallel to the ones before ends the search with ucs untouched, since no one plane would
    // suit the whole set.
    for (const ent_id& each : objects) {
        const ZrDbObjectPointer<ZrDbPolyline> polyline(each.entity);
        ZrGePlane own;
        ZrDb::Planarity planarity = ZrDb::kNotPlanar;
        if (!polyline || polyline->normal().isParallelTo(up) ||
            polyline->getPlane(own, planarity) != Zorv::eOk || (common && !own.isParallelTo(*common)))
            return;
        // The first polyline gives the plane and the later ones are compared with it. As parallel
        // is enough, they may lie at different depths.
        common = common.value_or(own);
    }
    ZrDbUcsPlane plane;
    if (common && plane.setUcs(common->pointOnPlane(), common->xAxis(), common->yAxis()) == Zorv::eOk)
        ucs.use(plane);
}

// The class is asked of the id, so no object has to be opened.
std::vector<ZrDbObjectId> multilinesAmong(const SSet& objects)
{
    std::vector<ZrDbObjectId> multilines;
    for (const ent_id& each : objects)
        if (ZrDbObjectId(each.entity).objectClass()->isDerivedFrom(ZrDbMline::desc()))
            multilines.push_back(each.entity);
    return multilines;
}

// Serves MOVE and STRETCH, told apart by change: stretchSelectedPoints brings in the selection by
// points, the common plane, the reach test and the multilines.
void move(const KeptWay& kept, ObjectChange change, const wchar_t* gizmoKind = nullptr)
{
    constexpr unsigned long dragFlags = 10;
    const CUndoForcer recording;
    EditedObjects objects;
    if (!(change == stretchSelectedPoints ? selectToStretch(objects) : objects.select()))
        return;
    // Declared outside the if so that it lasts through the questions: the points must be read in
    // the plane in which the polylines are stretched.
    OtherUcs ucs;
    if (change == stretchSelectedPoints)
        useCommonPlane(objects, ucs);
    // If MOVE's set has parts of objects in it, the preview takes what was selected and not the
    // whole objects.
    Displacement displacement(kept, dragFlags,
                              change == takeWhole && objects.has_subents() ? takeSelected : change);
    GizmoOnObjects gizmo(gizmoKind, objects);
    bool isAnswered = false;
    // The gizmo runs the question and gets back just the Answer, so whether that counts as a first
    // point is carried out through isAnswered.
    gizmo.ask([&] {
        Answer answer = Answer::cancelled();
        isAnswered = displacement.askBase(Message::BasePointOrDisplacement, answer);
        return answer;
    });
    if (!isAnswered || gizmo.takesOver())
        return;
    // With the centre hot, the way is measured from the gizmo's own position and not from the
    // point that was read.
    if (gizmo && gizmo->isCentreHot())
        displacement.setBase(gizmo->position());
    gizmo.hide();
    EditTelemetry telemetry(L"Move", objects);
    const CursorBadgeScope badge(CursorBadge::Move, BadgePriority::Editing);
    const Answer answer = displacement.ask(objects, displacement.question(Message::SecondPoint), false);
    if (answer.isCancelled())
        return;
    if (change == stretchSelectedPoints && !areReachedByStretch(objects))
        return sayShortfall(Message::NothingStretched);
    const OneByOne stretches(objects, displacement.matrix(), change);
    // Must be built before the update, while the multilines still lie as they did, and keep()
    // called after it. MOVE passes an empty list.
    const zr::MlineMeetings meetings(change == stretchSelectedPoints ? multilinesAmong(objects)
                                                                     : std::vector<ZrDbObjectId>());
    // Without a callback sset_upd() applies the matrix by itself. STRETCH hands in stretches,
    // which changes objects by their picked points.
    sset_upd(objects, displacement.matrix(), 0, change == takeWhole ? nullptr : &stretches);
    if (cancel())
        return;
    meetings.keep();
    telemetry.tellDone();
    // A way between two given points isn't kept. A typed one is, and so is a first point that
    // Enter made the way.
    if (displacement.isTyped() || answer.isNothing())
        displacement.keep();
}

// --- COPY

class Copying
{
public:
    void run();

private:
    bool askBase();
    bool askMode();
    void askRow();
    void place(const std::vector<ZrGeMatrix3d>& places);
    unsigned nextQuestion() const;

    static constexpr unsigned long dragFlags = 9;
    const CUndoForcer m_recording;                    // for the option Undo
    // Must stay above m_isMultiple, whose initialiser reads it: members are initialised in the
    // order of their declaration.
    const bool m_isOld = zredGetCommandVersion() < 2; // one copy, unless the user asks for several
    // COPYMODE counts the other way round: 0 means several copies, 1 a single one.
    bool m_isMultiple = !m_isOld && !getSysVarInt(L"COPYMODE");
    EditedObjects m_objects;
    Displacement m_displacement{copyWay, dragFlags, takeWhole};
    // Counts answers, not objects: a whole row adds one, and Undo takes one off.
    int m_copies = 0;
    bool m_hasCopied = false; // though all may be taken back
    int m_items = 0;          // of the last row
    // Filled in run(), since it needs the finished selection.
    std::optional<EditTelemetry> m_telemetry;
};

// False: the user has cancelled.
bool Copying::askMode()
{
    // An answer that is neither an option nor a cancel leaves the mode as it is and still returns
    // true, so the first point is asked for again.
    const Answer answer =
        askWord({Message::AskCopyMode, rcCoreMsg(m_isMultiple ? Message::ManyCopies : Message::OneCopy)});
    if (answer.isOption()) {
        m_isMultiple = answer.is(L"Multiple");
        setSysVarInt(L"COPYMODE", m_isMultiple ? 0 : 1);
    }
    return !answer.isCancelled();
}

bool Copying::askBase()
{
    // The two options just change the mode and ask again, with the message that fits the new
    // state. Other answers that give no first point, such as a cancel, end with false.
    for (;;) {
        if (!m_isOld && muttering())
            aprintf(L"%s",
                    ZrString::format(rcCoreMsg(Message::CopyModeIs),
                                     rcCoreMsg(m_isMultiple ? Message::ManyCopies : Message::OneCopy)));
        const unsigned message = m_isMultiple
                                     ? m_isOld ? Message::BasePointOrDisplacement : Message::CopyBaseOrMode
                                 : m_isOld ? Message::CopyBaseOrSeveral
                                           : Message::CopyBaseOrModeOrSeveral;
        Answer answer = Answer::cancelled();
        if (m_displacement.askBase(message, answer))
            return true;
        if (answer.is(L"Multiple"))
            m_isMultiple = true;
        else if (!answer.is(L"mOde") || !askMode())
            return false;
    }
}

// A row of copies: one step apart, or so that the last one lies at the point.
void Copying::askRow()
{
    constexpr int leastItems = 2, mostItems = 32767;
    const bool isRepeatable = m_items > leastItems;
    int items = m_items;
    if (!askInteger(isRepeatable ? Message::AskItemsAgain : Message::AskItems, items,
                    {.byDefault = isRepeatable ? std::optional(m_items) : std::nullopt,
                     .least = leastItems,
                     .most = mostItems})
             .isGiven())
        return;
    // Stored only after a given answer, so a question that was given up leaves the default of the
    // next row alone.
    m_items = items;
    bool fits = false;
    // Begins at 1 because the original is the first item. With 4 items and a way of 30 the copies
    // lie at 30, 60 and 90, or at 10, 20 and 30 if fits is set. fits is captured by reference, so
    // switching it changes the preview and the final row alike.
    const auto places = [&](const ZrGeMatrix3d& whole) {
        std::vector<ZrGeMatrix3d> all;
        for (int i = 1; i < items; ++i)
            all.push_back(
                ZrGeMatrix3d::translation(whole.translation() * (fits ? double(i) / (items - 1) : i)));
        return all;
    };
    for (;;) {
        const Answer answer =
            m_displacement.ask(m_objects, fits ? Message::FitPoint : Message::ArrayPoint, true, places);
        if (answer.isOption()) {
            fits = !fits;
            continue;
        }
        if (answer.isCancelled())
            return;
        // A zero way would lay the row on top of the original. Nothing is placed then, and run()
        // asks again.
        if (!m_displacement.way.isZeroLength())
            place(places(m_displacement.matrix()));
        return;
    }
}

// Undo takes back what came with one answer.
void Copying::place(const std::vector<ZrGeMatrix3d>& places)
{
    // Must come before the first copy, or part of this answer would lie outside what Undo takes
    // back.
    curDocUndoController()->writeBoundary(UndoBoundary::SubCommand, nullptr);
    {
        // The braces end the long change before cancel() is asked.
        const LongChange all;
        // isStopped() is asked before each copy, so a long row can be broken off between two of
        // them.
        for (const ZrGeMatrix3d& each : places)
            if (!zr::isStopped())
                sset_upd(m_objects, each, UpdateFlag::Copies);
    }
    if (cancel())
        return;
    m_hasCopied = true;
    // tellDone() gets the count before this answer, 0 for the first.
    m_telemetry->tellDone(m_copies++);
}

// Whoever takes all copies back, and then presses Enter, wants to leave.
unsigned Copying::nextQuestion() const
{
    // Undo can bring m_copies back to 0 while m_hasCopied stays true, which is how that state is
    // told from the start of the command.
    if (m_copies)
        return Message::NextCopy;
    return m_hasCopied ? Message::CopyAfterUndo : Message::SecondPointOrArray;
}

// One copy after another, until Enter.
void Copying::run()
{
    if (!m_objects.select() || !askBase())
        return;
    tellThatWholesAreTaken(m_objects);
    m_telemetry.emplace(L"Copy", m_objects);
    const CursorBadgeScope badge(CursorBadge::Copy, BadgePriority::Editing);
    for (;;) {
        if (m_copies)
            ZrEdCompletable::setState(ZrEdCompletable::kRepeat);
        const Answer answer = m_displacement.ask(m_objects, m_displacement.question(nextQuestion()), true);
        if (answer.is(L"Undo")) {
            undoSubCommand();
            --m_copies;
            continue;
        }
        // Enter takes the first point as the way only until something has been placed. Later it
        // ends the command at the next test.
        const bool isFirstPointTheWay = answer.isNothing() && !m_hasCopied;
        if (!answer.isGiven() && !answer.is(L"Array") && !isFirstPointTheWay)
            return;
        if (answer.is(L"Array"))
            askRow();
        else
            place({m_displacement.matrix()});
        if (cancel())
            return;
        // A typed way, or a first point taken as one, gives a single copy and ends the command,
        // even if several are wanted.
        if (!answer.is(L"Array") && (m_displacement.isTyped() || isFirstPointTheWay))
            return m_displacement.keep();
        // After a row that was given up m_copies is still 0, so even a single copy is asked for
        // again.
        if (!m_isMultiple && m_copies)
            return;
    }
}

} // namespace

void moveCmd()
{
    // A null kind leaves move() with the plain questions.
    move(moveWay, takeWhole, showsGizmo(false) ? ZrGzMove::GizmoName() : nullptr);
}

void moveInSpaceCmd()
{
    move(moveWay, takeWhole, showsGizmo(true) ? ZrGzMove::GizmoName() : nullptr);
}

void stretchCmd()
{
    if (muttering())
        say(Message::StretchByCrossing);
    move(stretchWay, stretchSelectedPoints);
}

void copyCmd()
{
    // The temporary lives until run() returns, so its undo recording spans the whole command.
    Copying().run();
}
