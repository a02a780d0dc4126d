/*
 * Transforms selected objects by moving, stretching, copying, rotating, scaling or mirroring them.
 * A command selects, asks for a base or first point, then runs a TransformDrag whose callback
 * turns one input at a time into a matrix for the preview. The real change comes afterwards, when
 * transformObjects gets the final matrix, so a cancelled drag applies nothing. Points and
 * displacements are worked out in local coordinates and pass through inWorld only as a matrix is
 * built. LastValues carries the defaults from one command to the next.
 */
#include "transform/edit_commands.h"

#include <cmath>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "geometry/plane.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "selection/document_selections.h"
#include "selection/erase.h"
#include "transform/message_names.h"
#include "transform/TransformDrag.h"
#include "transform/ZrEidSelHandler.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"

namespace
{
// What a drawing's user gave last: Enter takes it again.
struct LastValues {
    ZrGeVector3d moved, copied, stretched; // local
    double angle = 0, referenceAngle = 0, newAngle = 0;
    double factor = 1, referenceLength = 1, newLength = 1;
};

// Returns a reference, because Displacement::keep and ValueEdit store new defaults by writing
// through it.
LastValues& lastValues()
{
    return GetDocGlobals()->part<LastValues>();
}

// The conversion overwrites the by-value parameter, so the caller's point stays local. Positions
// need this overload and displacements the vector one, as the two are converted differently.
ZrGePoint3d inWorld(ZrGePoint3d local)
{
    cvltw(local.data(), local.data());
    return local;
}

ZrGeVector3d inWorld(ZrGeVector3d local)
{
    cvltwv(local.data(), local.data());
    return local;
}

constexpr unsigned kPoint = InputControl::ThreeDimensionalPoint | InputControl::NoLimitsCheck;
constexpr unsigned kOptions = InputControl::AllowNull | InputControl::MatchKeywords;

int askPoint(unsigned message, ZrGePoint3d& point, unsigned control = 0, const wchar_t* keywords = nullptr)
{
    CZrGetUserInput input(static_cast<int>(kPoint | control), keywords);
    input.prompt(rcCoreMsg(message));
    return input.GetPoint(point.data());
}

// --- MOVE and COPY

class Displacement
{
public:
    explicit Displacement(ZrGeVector3d& last, ObjectChange change = takeWhole)
        : m_last(last), m_change(change)
    {
    }

    // False: the user has cancelled.
    bool askBase()
    {
        constexpr int option = 1;
        const int status = askPoint(Message::BasePointOrDisplacement, m_base, kOptions,
                                    rcCoreMsg(Message::DisplacementKeyword));
        // Enter and the keyword both mean that no base is given. With the base at the origin, a
        // later point (5,2,0) gives the way (5,2,0) without a special case.
        m_isTyped = status == UDStatus::Null || status == option;
        if (m_isTyped)
            m_base = {};
        return m_isTyped || status == UDStatus::Value;
    }

    void prompt(unsigned message) const
    {
        ::prompt(m_isTyped
                     ? ZrString::format(rcCoreMsg(Message::AskDisplacement), m_last.x, m_last.y, m_last.z)
                     : rcCoreMsg(message));
    }

    // The second point, while the objects follow. Enter: the first point is the way, or the last one again.
    int ask(SSet& objects, bool copies, const wchar_t* keywords)
    {
        setLastInputPoint(m_base);
        TransformDrag drag(
            [&](ZrGeMatrix3d& matrix) {
                CZrGetUserInput input(
                    static_cast<int>(kPoint | (keywords ? kOptions : InputControl::AllowNull)), keywords);
                ZrGePoint3d point;
                const int status = input.GetPointApplyOrtho(point.data());
                // Only a real point changes way and matrix; after a keyword or a cancel, way still
                // holds the last sample.
                if (status == UDStatus::Value) {
                    way = point - m_base;
                    matrix = ZrGeMatrix3d::translation(inWorld(way));
                }
                return status;
            },
            m_change);
        const int status = drag.run(objects, copies);
        // Enter overrides what the cursor sampled last. A picked base of (2,3,0) is then read as
        // the displacement (2,3,0); without a base, the remembered one is taken.
        if (status == UDStatus::Null)
            way = m_isTyped ? m_last : m_base.asVector();
        // Unchanged is passed on as Value, since way still holds the point sampled before; callers
        // then have one status less to test.
        return status == ZrEdJig::Unchanged ? UDStatus::Value : status;
    }

    ZrGeMatrix3d matrix(double times = 1) const { return ZrGeMatrix3d::translation(inWorld(way * times)); }
    void keep() const { m_last = way; }
    bool isTyped() const { return m_isTyped; }

    ZrGeVector3d way; // local

private:
    ZrGeVector3d& m_last;
    ObjectChange m_change;
    ZrGePoint3d m_base;
    bool m_isTyped = false;
};

// A row of copies: one step apart, or so that the last one lies at the point.
bool copyInRow(SSet& objects, Displacement& displacement)
{
    // At least two items, so that items - 1 can't be zero in the fitted step.
    constexpr int leastItems = 2, mostItems = 32767, toggles = 1;
    CZrGetUserInput input;
    input.prompt(rcCoreMsg(Message::AskItems));
    int items = 0;
    if (input.GetInt(items, leastItems, mostItems) != UDStatus::Value)
        return false;
    bool fits = false;
    for (;;) {
        displacement.prompt(fits ? Message::FitPoint : Message::ArrayPoint);
        const int status = displacement.ask(
            objects, true, rcCoreMsg(fits ? Message::ArrayAgainKeyword : Message::FitKeyword));
        // The keyword switches between both modes and asks again with the other prompt.
        if (status == toggles) {
            fits = !fits;
            continue;
        }
        if (status != UDStatus::Value)
            return false;
        // The source is the first item. With 5 items, fitting places copies at 0.25, 0.5, 0.75 and
        // 1 times the way; otherwise they lie at 1, 2, 3 and 4 times.
        const double step = fits ? 1.0 / (items - 1) : 1;
        for (int i = 1; i < items; ++i)
            transformObjects(objects, displacement.matrix(i * step), true);
        return true;
    }
}

// Marks where one copy or one row starts, so that the Undo option takes back just that. It has to
// be written before the objects are copied.
void beginCopy()
{
    curDocUndoController()->writeBoundary(UndoBoundary::SubCommand, nullptr);
}
} // namespace

static void move(ZrGeVector3d& last, ObjectChange change)
{
    EditedObjects objects;
    Displacement displacement(last, change);
    if (!objects.select() || !displacement.askBase())
        return;
    displacement.prompt(Message::SecondPoint);
    const int status = displacement.ask(objects, false, nullptr);
    if (status != UDStatus::Value && status != UDStatus::Null)
        return;
    transformObjects(objects, displacement.matrix(), false, change);
    // A way between two picked points isn't remembered; only one given as a displacement becomes
    // the next default.
    if (displacement.isTyped() || status == UDStatus::Null)
        displacement.keep();
}

void moveCmd()
{
    move(lastValues().moved, takeWhole);
}

void stretchCmd()
{
    if (muttering())
        aprint(rcCoreMsg(Message::StretchByCrossing));
    move(lastValues().stretched, stretchSelectedPoints);
}

// One copy after another, until Enter.
void copyCmd()
{
    // Compared with the status from ask, so these values must follow the numbering of the keywords
    // in both messages.
    enum Option { Array = 1, Exit, Undo };
    EditedObjects objects;
    Displacement displacement(lastValues().copied);
    if (!objects.select() || !displacement.askBase())
        return;
    for (int copies = 0;;) {
        displacement.prompt(copies ? Message::NextCopy : Message::SecondPointOrArray);
        const int status = displacement.ask(
            objects, true, rcCoreMsg(copies ? Message::NextCopyKeywords : Message::ArrayKeyword));
        // A typed displacement makes one plain copy and ends the command, while a picked base goes
        // on serving further copies.
        const bool isLast = status == UDStatus::Null || displacement.isTyped();
        if (status == Undo) {
            undoSubCommand();
            --copies;
            continue;
        }
        // Enter makes a copy only while there is none yet; later it just ends the command.
        const bool isCopy = status == UDStatus::Value || (status == UDStatus::Null && copies == 0);
        if (!isCopy && status != Array)
            return;
        beginCopy();
        if (status == Array) {
            // A row counts as one copy however many items it has, since it lies behind a single
            // boundary and one Undo removes it.
            copies += copyInRow(objects, displacement);
            continue;
        }
        transformObjects(objects, displacement.matrix(), true);
        ++copies;
        if (isLast)
            return displacement.keep();
    }
}

// --- ROTATE and SCALE: one value about a base point, as it is or against another

namespace
{
// Supplies ValueEdit with what is special to angles. Size offers the same static members for
// lengths, and a further kind would need them too.
class Turn
{
public:
    static constexpr unsigned ask = Message::AskRotation, askReference = Message::AskReferenceAngle,
                              askNew = Message::AskNewAngle;
    static double& last() { return lastValues().angle; }
    static double& lastReference() { return lastValues().referenceAngle; }
    static double& lastNew() { return lastValues().newAngle; }
    static int read(CZrGetUserInput& input, double& value, bool isAbsolute)
    {
        // A reference and the new angle against it are directions; a plain rotation is an amount
        // of turning.
        return isAbsolute ? input.GetOrientationAngle(&value) : input.GetAngle(&value);
    }
    // A new angle of 90 degrees against a reference of 30 turns the objects by 60.
    static double relative(double value, double reference) { return value - reference; }
    static bool isPossible(double) { return true; }
    static ZrGeMatrix3d matrix(double angle, const ZrGePoint3d& base)
    {
        return ZrGeMatrix3d::rotation(angle, inWorld(ZrGeVector3d(0, 0, 1)), inWorld(base));
    }
};

class Size
{
public:
    static constexpr unsigned ask = Message::AskScaleFactor, askReference = Message::AskReferenceLength,
                              askNew = Message::AskNewLength;
    static double& last() { return lastValues().factor; }
    static double& lastReference() { return lastValues().referenceLength; }
    static double& lastNew() { return lastValues().newLength; }
    static int read(CZrGetUserInput& input, double& value, bool) { return input.GetDistance(&value); }
    // A new length of 10 against a reference of 4 scales by 2.5. A reference of 0 gives infinity
    // or NaN, which isPossible refuses.
    static double relative(double value, double reference) { return value / reference; }
    static bool isPossible(double factor)
    {
        constexpr double least = 1e-10;
        // Only the size of the factor is compared, so negative factors pass.
        if (std::isfinite(factor) && std::abs(factor) > least)
            return true;
        CZrCoreInput().badinput(rcCoreMsg(Message::FactorIsZero), false);
        return false;
    }
    static ZrGeMatrix3d matrix(double factor, const ZrGePoint3d& base)
    {
        return ZrGeMatrix3d::scaling(factor, inWorld(base));
    }
};

// Runs ROTATE and SCALE alike: run asks for the objects and the base, askValue handles the
// keywords, and follow does the dragging, once for a plain value or again for the new value after
// a reference.
template <class Kind> class ValueEdit
{
public:
    void run()
    {
        if (!m_objects.select() || askPoint(Message::BasePoint, m_base) != UDStatus::Value)
            return;
        double value = 0;
        if (!askValue(value) || !Kind::isPossible(value))
            return;
        // Stored only after the check, so a refused factor doesn't become the default. After a
        // reference this is the result: 10 against 4 leaves 2.5.
        Kind::last() = value;
        transformObjects(m_objects, Kind::matrix(value, m_base), m_copies);
    }

private:
    bool askValue(double& value)
    {
        enum Option { Reference = 1, Copy };
        for (;;) {
            const int status = follow(Kind::ask, Kind::last(), 0, value);
            // Copy only sets the flag and asks again; the next drag and the final transformation
            // both read it.
            if (status == Copy) {
                m_copies = true;
                prompt(rcCoreMsg(Message::CopiesAreMade));
                continue;
            }
            return status == Reference ? askAgainstReference(value) : status == UDStatus::Value;
        }
    }

    bool askAgainstReference(double& value)
    {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(ZrString::format(rcCoreMsg(Kind::askReference), Kind::lastReference()));
        double reference = Kind::lastReference();
        const int status = Kind::read(input, reference, true);
        if (status != UDStatus::Value && status != UDStatus::Null)
            return false;
        Kind::lastReference() = reference;
        return follow(Kind::askNew, Kind::lastNew(), &reference, value) == UDStatus::Value;
    }

    // The value that counts in the end, while the objects follow. Enter takes the one before.
    int follow(unsigned message, double& before, const double* reference, double& value)
    {
        // A non-null reference selects the second stage: no keywords, absolute reading and a
        // result relative to it.
        const unsigned control = InputControl::FromLastPoint | InputControl::AllowNull |
                                 (reference ? 0 : InputControl::MatchKeywords);
        double given = before;
        prompt(ZrString::format(rcCoreMsg(message), before));
        setLastInputPoint(m_base);
        TransformDrag drag([&](ZrGeMatrix3d& matrix) {
            CZrGetUserInput input(static_cast<int>(control),
                                  reference ? ZrString() : rcCoreMsg(Message::ReferenceCopyKeywords));
            double sample = before;
            const int status = Kind::read(input, sample, reference);
            if (status == UDStatus::Value) {
                given = sample;
                matrix = Kind::matrix(reference ? Kind::relative(sample, *reference) : sample, m_base);
            }
            return status;
        });
        const int status = drag.run(m_objects, m_copies);
        // The cursor may already have put a sample into given, so Enter has to bring the earlier
        // value back.
        if (status == UDStatus::Null)
            given = before;
        else if (status != UDStatus::Value && status != ZrEdJig::Unchanged)
            return status;
        // Only the new angle or length is stored here; a plain value waits until run has checked
        // it.
        if (reference)
            before = given;
        value = reference ? Kind::relative(given, *reference) : given;
        return UDStatus::Value;
    }

    EditedObjects m_objects;
    ZrGePoint3d m_base;
    bool m_copies = false;
};
} // namespace

void rotateCmd()
{
    ValueEdit<Turn>().run();
}

void scaleCmd()
{
    ValueEdit<Size>().run();
}

void mirrorCmd()
{
    EditedObjects objects;
    ZrGePoint3d first;
    if (!objects.select() || askPoint(Message::FirstMirrorPoint, first) != UDStatus::Value)
        return;
    prompt(rcCoreMsg(Message::SecondMirrorPoint));
    setLastInputPoint(first);
    // Lives outside the callback, so that it can tell after the drag whether the last point made a
    // line. Two equal points define no mirror plane.
    bool isLine = false;
    TransformDrag drag([&](ZrGeMatrix3d& matrix) {
        CZrGetUserInput input(static_cast<int>(kPoint), nullptr);
        ZrGePoint3d second;
        const int status = input.GetPointApplyOrtho(second.data());
        // Height is dropped, so the mirror plane stands upright on the local XY plane. A line
        // (1,0,0) crossed with Z gives the normal (0,-1,0).
        const ZrGeVector3d line(second.x - first.x, second.y - first.y, 0);
        if (status == UDStatus::Value && (isLine = !line.isZeroLength()))
            matrix = ZrGeMatrix3d::mirroring(
                ZrGePlane(inWorld(first), inWorld(line.crossProduct(ZrGeVector3d(0, 0, 1)))));
        return status;
    });
    const int status = drag.run(objects, true);
    if ((status != UDStatus::Value && status != ZrEdJig::Unchanged) || !isLine)
        return;
    const bool erases = yorn(rcCoreMsg(Message::EraseSource), 0);
    // Tested after the question, so that a cancel there isn't taken for an answer.
    if (!cancel())
        transformObjects(objects, drag.matrix(), !erases);
}
