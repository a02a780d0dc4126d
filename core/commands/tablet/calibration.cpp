/*
 * Calibrates the tablet from pairs of points, one on the paper and one in the drawing. askPairs
 * collects them and each entry of ways computes a fit. An exact orthogonal fit is taken at once;
 * otherwise Table prints how the fits compare and choose asks for one. gtabcal gets the matrix
 * only at the very end, after all questions are answered.
 */
#include "tablet/calibration.h"

#include <algorithm>
#include <array>
#include <utility>

#include "application/say.h"
#include "coordinates/CDig.h"
#include "coordinates/tablet_state.h"
#include "database/classic_print.h"
#include "database/unit_texts.h"
#include "drawing/new_curves.h"
#include "input/temporary_variable.h"
#include "input/ZrEdOsnapDisabler.h"
#include "questions/questions.h"
#include "questions/Reading.h"
#include "requests/request_bits.h"
#include "tablet/fits.h"
#include "tablet/message_names.h"
#include "variables/system_variables.h"

Answer askTabletPoint(const Question& question, ZrGePoint2d& point, bool mayEnd)
{
    const ZrEdOsnapDisabler pointsStayWhereTheyAre;
    LocalPoint place;
    // The former state is put back whatever the answer is, so no return may come between the two
    // calls of digpass.
    const int before = digpass(1);
    const auto read = [&](Reading& input) { input.point(place); };
    const Answer answer =
        askByReading(question, read, {.control = InputControl::KeepLastPoint, .isNeeded = !mayEnd});
    digpass(before);
    if (answer.isGiven())
        point = {place.x, place.y};
    return answer;
}

namespace
{

struct Way {
    unsigned name;
    const wchar_t* globalName;
    TabletFit (*find)(const std::vector<TabletPair>& pairs);
};
// Orthogonal has to stay first, because calibrateTablet takes the front fit for the simple one.
// Fits and the columns of the table follow this order, too.
constexpr Way ways[] = {{Message::Orthogonal, L"Orthogonal", fitOrthogonal},
                        {Message::Affine, L"Affine", fitAffine},
                        {Message::Projective, L"Projective", fitProjective}};
using Fits = std::array<TabletFit, std::size(ways)>;

bool askPairs(std::vector<TabletPair>& pairs)
{
    constexpr int least = 2;
    // With LIMCHECK on, points outside the drawing limits would be refused.
    const TemporaryVariable anywhere(L"LIMCHECK", 0);
    for (int number = 1;; ++number) {
        // Two pairs are required, as many as the orthogonal fit needs; from the third question on,
        // Enter ends the list.
        const bool mayEnd = number > least;
        const unsigned question = mayEnd ? Message::AskMorePaperPoints : Message::AskPaperPoint;
        TabletPair pair;
        const Answer answer = askTabletPoint({question, number}, pair.onTablet, mayEnd);
        // Enter is success with the pairs so far, cancelling is failure. A paper point whose place
        // in the drawing isn't given ends everything, so no half pair gets into the list.
        if (!answer.isGiven())
            return answer.isNothing();
        LocalPoint place;
        if (!askPoint({Message::AskPlaceInDrawing, number}, place, {.isNeeded = true}).isGiven())
            return false;
        pair.inDrawing = {place.x, place.y};
        pairs.push_back(pair);
    }
}

// How well each way leads through the points.
class Table
{
public:
    Table(const Fits& fits, const std::vector<TabletPair>& pairs)
    {
        for (const TabletFit& fit : fits)
            m_residuals.emplace_back(fit, pairs);
        say(Message::PointCount, static_cast<int>(pairs.size()));
        row(Message::WaysHeading, [](std::size_t i) { return rcCoreMsg(ways[i].name); });
        row(Message::OutcomeHeading, [&](std::size_t i) {
            // Indexed by the outcome, so the order must be that of its values in TabletFit.
            constexpr unsigned names[] = {Message::IsExact, Message::IsFitted, Message::TooFewPoints,
                                          Message::IsImpossible};
            return rcCoreMsg(names[fits[i].outcome]);
        });
        // Only fitted ways have errors worth showing. With three pairs the orthogonal way is
        // fitted, the affine one exact and the projective one short of points, so just the first
        // column gets figures.
        if (std::ranges::none_of(fits, isFitted))
            return;
        // The member's type picks the textOf: point numbers print as integers, errors as distances
        // with LUPREC places.
        const auto value = [&](unsigned label, auto TabletResiduals::*member) {
            row(label, [&](std::size_t i) {
                return isFitted(fits[i]) ? textOf(m_residuals[i].*member) : ZrString();
            });
        };
        value(Message::RootMeanSquare, &TabletResiduals::rootMeanSquare);
        value(Message::Deviation, &TabletResiduals::deviation);
        value(Message::LargestError, &TabletResiduals::largest);
        value(Message::AtPoint, &TabletResiduals::largestAt);
        value(Message::SecondError, &TabletResiduals::secondLargest);
        value(Message::AtPoint, &TabletResiduals::secondLargestAt);
    }

private:
    static bool isFitted(const TabletFit& fit) { return fit.outcome == TabletFit::Fitted; }
    static ZrString textOf(int number) { return ZrString::format(L"%d", number); }
    static ZrString textOf(double length)
    {
        constexpr int decimal = 2;
        return distanceText(length, {decimal, getSysVarInt(L"LUPREC")});
    }

    template <class Cell> static void row(unsigned label, const Cell& cell)
    {
        // A line takes 24 + 3 * 18 = 78 characters, as long as no text outgrows its field.
        constexpr int labelWidth = 24, cellWidth = 18;
        ZrString line = ZrString::format(L"\n%-*s", labelWidth, rcCoreMsg(label));
        for (std::size_t i = 0; i < std::size(ways); ++i)
            line += ZrString::format(L"%*s", cellWidth, ZrString(cell(i)).c_str());
        aprintf(L"%s", line.c_str());
    }

    std::vector<TabletResiduals> m_residuals;
};

// Null: the user has given up.
const TabletFit* choose(const Fits& fits, const std::vector<TabletPair>& pairs)
{
    std::vector<const TabletFit*> offered;
    ZrString names, globalNames, shown;
    for (std::size_t i = 0; i < fits.size(); ++i)
        if (fits[i].isUsable()) {
            offered.push_back(&fits[i]);
            names += ZrString(rcCoreMsg(ways[i].name)) + L" ";
            globalNames += ZrString(L" ") + ways[i].globalName;
            shown += ZrString(shown.empty() ? L"" : L"/") + rcCoreMsg(ways[i].name);
        }
    for (;;) {
        const Table table(fits, pairs);
        if (offered.empty()) {
            sayLine(Message::NoFit);
            return nullptr;
        }
        // The local words come first, then an underscore and the global ones in the same order, as
        // in "Orthogonal Affine _ Orthogonal Affine".
        const Answer answer =
            askWord({ZrString::format(rcCoreMsg(Message::AskFit), shown), names + L"_" + globalNames});
        // offered points into fits, so the difference is the place in ways: the third fit gives 2,
        // Projective.
        for (const TabletFit* const fit : offered)
            if (answer.is(ways[fit - fits.data()].globalName))
                return fit;
        // Enter prints the table and asks again; other answers give up.
        if (!answer.isNothing())
            return nullptr;
    }
}

} // namespace

bool calibrateTablet()
{
    std::vector<TabletPair> pairs;
    if (!askPairs(pairs))
        return false;
    Fits fits;
    std::ranges::transform(ways, fits.begin(), [&](const Way& way) { return way.find(pairs); });
    const TabletFit& simple = fits.front();
    // The orthogonal fit is exact only with two pairs. The other ways need three and four, so
    // there is nothing to choose.
    const TabletFit* const chosen = simple.outcome == TabletFit::Exact ? &simple : choose(fits, pairs);
    if (!chosen)
        return false;
    double matrix[3][3];
    std::copy_n(&chosen->matrix[0][0], 9, &matrix[0][0]);
    ZrGeVector3d normal = planeNormal();
    return gtabcal(1, matrix, normal.data()) == TabletStatus::Done;
}
