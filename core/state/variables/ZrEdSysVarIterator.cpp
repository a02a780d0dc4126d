// Variables for those who want to know which there are.
#include "variables/ZrEdSysVarIterator.h"

#include "variables/AbstractSysVar.h"
#include "variables/system_variables.h"

namespace
{
// Angles and orientations have no case of their own and travel as real numbers.
short bufferType(VariableType type)
{
    switch (type) {
    case VariableType::Short: return RTSHORT;
    case VariableType::Long: return RTLONG;
    case VariableType::Text: return RTSTR;
    case VariableType::Point2d: return RTPOINT;
    case VariableType::Point3d: return RT3DPOINT;
    default: return RTREAL;
    }
}
} // namespace

// Answers the number of `names` alone. `deprecated` is filled without regard to the pattern, so it
// can hold names that `names` lacks. Both lists are emptied first.
int zrediGetSysvarList(const wchar_t* pattern, ZrStringArray& names, ZrStringArray& deprecated)
{
    names.clear();
    deprecated.clear();
    // Null asks for all. Capitals are needed because isListedFor() compares as it stands.
    const ZrString wanted = ZrString(pattern ? pattern : L"*").makeUpper();
    AbstractSysVar::forEach([&](const AbstractSysVar& variable) {
        if (variable.isListedFor(wanted))
            names.append(variable.name());
        if (variable.has(VariableFlag::Deprecated))
            deprecated.append(variable.name());
        return true;
    });
    return names.length();
}

int zredGetSysvarList(const wchar_t* pattern, ZrStringArray& names)
{
    ZrStringArray deprecated;
    return zrediGetSysvarList(pattern, names, deprecated);
}

// Only short integers have limits to tell; for others, and for unknown names, `range` and `type`
// stay untouched. Secret variables are found too.
bool GetSysvarInfo(ZrRxVariable::Range& range, short& type, const ZrString& name)
{
    const auto variable = AbstractSysVar::findSysVar(name, true);
    if (!variable || variable->type() != VariableType::Short)
        return false;
    range = {variable->least(), variable->greatest()};
    type = RTSHORT;
    return true;
}

ZrEdSysVarIterator::ZrEdSysVarIterator() : m_description(zrdbiMakeOldVar()) {}
ZrEdSysVarIterator::~ZrEdSysVarIterator() = default;

// Moves on to the next variable that may be shown and stays there, so a second call without step()
// describes the same one. When only hidden ones are left it runs to the end and answers null,
// though done() was false before: callers must test the result.
ZrRxVariable* ZrEdSysVarIterator::getSysVar()
{
    for (; !done(); step()) {
        const auto variable = AbstractSysVar::at(m_position);
        if (variable->isHidden() || variable->has(VariableFlag::Secret))
            continue;
        // A short integer of the dictionary without a range of its own is described with INT_MIN
        // and INT_MAX.
        const bool hasRange = variable->type() == VariableType::Short;
        zrdbiSetOldImpVar(m_description.get(), variable->name(), bufferType(variable->type()),
                          variable->secondaryType(), variable->typeFlags(), variable->isReadOnly(),
                          variable->isLocked(), variable->storageType(), hasRange,
                          hasRange ? variable->least() : 0, hasRange ? variable->greatest() : 0);
        return m_description.get();
    }
    return nullptr;
}

// At the end it stays put, so further calls do no harm to the position.
void ZrEdSysVarIterator::step()
{
    if (!done())
        ++m_position;
}

void ZrEdSysVarIterator::reset()
{
    m_position = 0;
}

bool ZrEdSysVarIterator::done() const
{
    return m_position >= AbstractSysVar::count();
}
