// Why a request about objects gave nil.
#include <algorithm>

#include "application/messages.h"
#include "application/say.h"
#include "database/classic_names.h"
#include "documents/DocumentCommands.h"
#include "listprograms/list_program.h"
#include "listprograms/message_names.h"
#include "listprograms/private/refusals.h"
#include "runtime/status.h"
#include "scripting/object_lists.h"
#include "selection/message_names.h"
#include "selection/selection_filter.h"
#include "throat/list_errors.h"
#include "variables/asymb.h"

using namespace zr::lisp;

namespace
{
// Makes plain numbers of the filter's errors, so that they can stand in one table with the
// ListError numbers. It is constexpr because the table below is built by the compiler.
constexpr int filterError(SelectionFilter::Error error)
{
    return static_cast<int>(error);
}

// Pairs an error number with the text that explains it. The search takes the first row that fits,
// so a second row for the same number would have no effect. A row with 0 still counts as found: it
// ends the search without a reason, and nothing is said.
constexpr struct {
    int errorNumber;
    unsigned text; // 0: it was told where it was found
} refusals[] = {
    {ListError::NoSuchName, Message::RefusedName},
    {ListError::ForeignName, Message::RefusedForeign},
    {ListError::EmptyList, 0},
    {ListError::NothingThere, 0},
    {ListError::VertexFlags, Message::RefusedVertexKind},
    {ListError::Text, Message::RefusedTag},
    {ListError::OtherType, Message::RefusedType},
    {ListError::Layer, Message::RefusedLayerName},
    {ListError::Linetype, Message::RefusedLinetype},
    {ListError::Colour, Message::RefusedColor},
    {ListError::TextStyle, Message::RefusedTextStyle},
    {ListError::UnknownGroup, 0},
    {ListError::Handle, Message::RefusedHandle},
    {ListError::LockedLayer, Message::RefusedLocked},
    {ListError::CantBeMade, Message::RefusedKind},
    {ListError::Vertices, Message::RefusedVertices},
    {ListError::Direction, Message::RefusedNormal},
    {ListError::NoBlockName, Message::RefusedBlockName},
    {ListError::NoBlockFlags, Message::RefusedBlockFlags},
    {ListError::BlockName, Message::RefusedBlockStar},
    {ListError::BlockFailed, Message::RefusedBlock},
    {ListError::Missing, Message::RefusedMissing},
    {ListError::DataGroup, 0},
    {ListError::Braces, 0},
    {ListError::NoApplication, 0},
    {ListError::TooMuchData, 0},
    {ListError::SameApplication, 0},
    {ListError::Viewport, Message::RefusedViewport},
    {ListError::BlockOfReference, Message::RefusedReference},
    {ListError::PolylineFlags, Message::RefusedPolyline},
    {ListError::OfDrawing, Message::RefusedNeeded},
    {ListError::Size, Message::RefusedSize},
    {ListError::OfDrawing + Zorv::eKeyNotFound, Message::RefusedName},
    {ListError::UnknownMode, Message::RefusedWay},
    {filterError(SelectionFilter::Error::Unbalanced), Message::RefusedOpenFilter},
    {filterError(SelectionFilter::Error::OperandMissing), Message::RefusedOpenFilter},
    {filterError(SelectionFilter::Error::NoSuchOperator), Message::RefusedOperator},
    {filterError(SelectionFilter::Error::NothingToClose), Message::RefusedOpenFilter},
    {filterError(SelectionFilter::Error::WrongClose), Message::RefusedOpenFilter},
    {filterError(SelectionFilter::Error::WrongCount), Message::RefusedOpenFilter},
    {filterError(SelectionFilter::Error::TooDeep), Message::RefusedDepth},
    {filterError(SelectionFilter::Error::BadGroup), Message::RefusedFilterGroup},
    {filterError(SelectionFilter::Error::TextIsCompared), Message::RefusedComparison},
    {filterError(SelectionFilter::Error::VectorIsCompared), Message::RefusedComparison},
    {filterError(SelectionFilter::Error::RealHasBits), Message::RefusedComparison},
};
} // namespace

// Looks for a reason in two places. The table goes first, so a drawing error that has its own row,
// such as OfDrawing + eKeyNotFound, gets that text; another number from OfDrawing upwards is
// turned back into a status by subtracting OfDrawing, and the status text is used.
void tellRefusal(const wchar_t* function)
{
    // Copied once at the start, so that the search, the reason and the number shown to the user
    // all speak of the same error, even if a later call sets ol_errno.
    const short number = ol_errno;
    const auto found = std::ranges::find(refusals, number, [](const auto& row) { return row.errorNumber; });
    ZrString reason;
    if (found != std::end(refusals))
        reason = found->text ? rcCoreMsg(found->text) : ZrString();
    else if (number >= ListError::OfDrawing)
        reason = ZrString(zorvErrorStatusText(static_cast<Zorv::ErrorStatus>(number - ListError::OfDrawing)));
    // Stays empty for rows with 0 and for numbers below OfDrawing that have no row; then no line
    // appears. The full stop is cut off the end of the reason because it becomes a part of a
    // longer line, between the function's name and the number.
    if (!reason.empty())
        sayLine(Message::RequestRefused, function, ZrString(reason).trimRight(L"."),
                static_cast<int>(number));
}
