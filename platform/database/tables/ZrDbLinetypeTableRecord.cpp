/*
 * Keeps a linetype's dash lengths, its comments, whether it is scaled to fit, and the figures that
 * sit on single dashes. Setters check what they get and then replace a whole member through
 * change(), which needs the record open for writing. Figures are stored apart from the dashes,
 * each with the index of its dash, so setDashes() has to come before setFigureAt().
 */
#include "database/ZrDbLinetypeTableRecord.h"

#include <cmath>
#include <utility>
#include <vector>

#include "database/held_fields.h"
#include "database/tables/symbol_data.h"

ZR_RX_CLASS(ZrDbLinetypeTableRecord, L"ZrDbSymbolTableRecord", zrrxInstantiateClass<ZrDbLinetypeTableRecord>)

namespace
{

class Data : public ZrDbImpSymbolTableRecord
{
public:
    void fields(zr::Fields& f) override
    {
        ZrDbImpSymbolTableRecord::fields(f);
        f(3, comments);
        f(zr::rareAt(71), scaledToFit);
        f.list(dashes, [&](double& each) { f(0, each); });
        f.list(figures, [&](auto& each) {
            auto& [dash, figure] = each;
            f(0, dash);
            f(0, figure.text);
            f(0, figure.shape);
            f(0, figure.style);
            f(0, figure.scale);
            f(0, figure.rotation);
            f(0, figure.offset);
            f(0, figure.direction);
        });
        // Holds filed records to the limit that setDashes() sets for callers.
        if (dashes.length() > ZrDbLinetypeTableRecord::mostDashes ||
            figures.size() > ZrDbLinetypeTableRecord::mostDashes)
            f.refuse();
    }

    ZrString comments;
    ZrArray<double> dashes;
    std::vector<std::pair<int, ZrDbLinetypeTableRecord::Figure>> figures; // by dash
    bool scaledToFit = false;
};

Data& data(const ZrDbLinetypeTableRecord* linetype)
{
    return static_cast<Data&>(*linetype->imp());
}

template <class T> Zorv::ErrorStatus change(ZrDbLinetypeTableRecord* linetype, T Data::*field, const T& value)
{
    const Zorv::ErrorStatus status = linetype->assertWriteEnabled();
    if (status == Zorv::eOk)
        data(linetype).*field = value;
    return status;
}

} // namespace

ZrDbLinetypeTableRecord::ZrDbLinetypeTableRecord() : ZrDbSymbolTableRecord(new Data) {}

const ZrString& ZrDbLinetypeTableRecord::comments() const
{
    return data(this).comments;
}
int ZrDbLinetypeTableRecord::dashCount() const
{
    return data(this).dashes.length();
}
// The index isn't checked here: it has to be from 0 to dashCount() - 1.
double ZrDbLinetypeTableRecord::dashAt(int index) const
{
    return data(this).dashes[index];
}
bool ZrDbLinetypeTableRecord::fitsEnds() const
{
    return data(this).scaledToFit;
}

// Gaps are negative lengths, so the absolute values are added: 0.5, -0.25, 0, -0.25 make 1.
// Without dashes the length is 0.
double ZrDbLinetypeTableRecord::patternLength() const
{
    double length = 0;
    for (const double dash : data(this).dashes)
        length += std::abs(dash);
    return length;
}

Zorv::ErrorStatus ZrDbLinetypeTableRecord::setComments(const wchar_t* text)
{
    return change(this, &Data::comments, ZrString(text));
}

Zorv::ErrorStatus ZrDbLinetypeTableRecord::setDashes(const ZrArray<double>& lengths)
{
    if (lengths.length() > mostDashes)
        return Zorv::eBadIndex;
    // One infinite or NaN length would make patternLength() infinite or NaN as well.
    for (const double length : lengths)
        if (!std::isfinite(length))
            return Zorv::eBadArgument;
    return change(this, &Data::dashes, lengths);
}

const ZrDbLinetypeTableRecord::Figure* ZrDbLinetypeTableRecord::figureAt(int index) const
{
    // Figures stay in the list when setDashes() makes the pattern shorter. The test against
    // dashCount() hides those that are now past its end.
    for (const auto& [dash, figure] : data(this).figures)
        if (dash == index && index < dashCount())
            return &figure;
    return nullptr;
}

Zorv::ErrorStatus ZrDbLinetypeTableRecord::setFigureAt(int index, const Figure& figure)
{
    if (index < 0 || index >= dashCount())
        return Zorv::eBadIndex;
    // One sum tests four numbers, since an infinity or NaN in one of them carries through.
    // Opposite infinities don't cancel out but give NaN.
    const double numbers = figure.scale + figure.rotation + figure.offset.x + figure.offset.y;
    if (!std::isfinite(numbers) || figure.scale == 0 || figure.style.isNull())
        return Zorv::eBadArgument;
    // Changed on a copy, so a refused write leaves the figures alone. The dash's old figure goes
    // first, which keeps one per dash.
    auto figures = data(this).figures;
    std::erase_if(figures, [=](const auto& old) { return old.first == index; });
    figures.emplace_back(index, figure);
    return change(this, &Data::figures, figures);
}

Zorv::ErrorStatus ZrDbLinetypeTableRecord::removeFigures()
{
    // The type comes from the member pointer, so {} is an empty list.
    return change(this, &Data::figures, {});
}

Zorv::ErrorStatus ZrDbLinetypeTableRecord::setFitsEnds(bool scaled)
{
    return change(this, &Data::scaledToFit, scaled);
}
