#include "modules/prompts/old_prompts.h"
#include "modules/prompts/ZrEdPrompt.h"
#include "runtime/resbuf.h"
#include "scripting/application_input.h"
#include "variables/conversions.h"

// ZrEdPromptResult

void ZrEdPromptResult::initResult(int status, const ZrString& text)
{
    m_status = static_cast<Zorv::PromptStatus>(status);
    m_text = text;
    if (ZrString typed;
        status == ListStatus::Keyword && text.empty() && zredGetInput(typed) == ListStatus::Normal)
        m_text = typed;
}

// ZrEdPrompt

bool ZrEdPrompt::setMessageAndKeywords(const ZrString& text, const ZrString& globalNames)
{
    m_message = {};
    m_keywords.clear();
    return ZrEdPromptParser::parse(text, globalNames, m_message, m_keywords);
}

bool ZrEdPrompt::setMessageAndKeywords(const ZrString& text, const std::vector<ZrString>& globalNames)
{
    m_message = {};
    m_keywords.clear();
    return ZrEdPromptParser::parse(text, globalNames, m_message, m_keywords);
}

ZrString ZrEdPrompt::displayString() const
{
    ZrString text = m_message;
    const ZrString value = m_usesDefault ? defaultValueString() : ZrString();
    if (m_appendsKeywords)
        if (const ZrString words = m_keywords.displayString(value.empty()); !words.empty())
            text += (text.empty() || words[0] == L' ' ? L"" : L" ") + words;
    if (!value.empty())
        text += L" <" + value + L">";
    return text + L": ";
}

// ZrEdPromptEditor

bool ZrEdPromptEditor::allowNone() const
{
    return !(m_rules & InputRule::NotNull);
}
bool ZrEdPromptEditor::allowZero() const
{
    return !(m_rules & InputRule::NotZero);
}
bool ZrEdPromptEditor::allowNegative() const
{
    return !(m_rules & InputRule::NotNegative);
}
bool ZrEdPromptEditor::limitsChecked() const
{
    return !(m_rules & InputRule::BeyondLimits);
}
bool ZrEdPromptEditor::useDashedLine() const
{
    return m_rules & InputRule::DashedLine;
}
bool ZrEdPromptEditor::only2d() const
{
    return m_rules & InputRule::TwoDimensional;
}
bool ZrEdPromptEditor::allowArbitraryInput() const
{
    return m_rules & InputRule::AnyText;
}

void ZrEdPromptEditor::setAllowNone(bool allows)
{
    set(InputRule::NotNull, !allows);
}
void ZrEdPromptEditor::setAllowZero(bool allows)
{
    set(InputRule::NotZero, !allows);
}
void ZrEdPromptEditor::setAllowNegative(bool allows)
{
    set(InputRule::NotNegative, !allows);
}
void ZrEdPromptEditor::setLimitsChecked(bool checks)
{
    set(InputRule::BeyondLimits, !checks);
}
void ZrEdPromptEditor::setUseDashedLine(bool dashed)
{
    set(InputRule::DashedLine, dashed);
}
void ZrEdPromptEditor::setOnly2d(bool flat)
{
    set(InputRule::TwoDimensional, flat);
}
void ZrEdPromptEditor::setAllowArbitraryInput(bool allows)
{
    set(InputRule::AnyText, allows);
}

void ZrEdPromptEditor::initGet()
{
    if (useDefaultValue() || keywordCollection().useDefaultKeyword())
        setAllowNone(true); // Enter means the default
    const ZrString words = keywordCollection().initGetString();
    zredInitGet(m_rules, words.empty() ? nullptr : words.c_str());
}

ZrEdPromptEditor::Outcome ZrEdPromptEditor::applyDefaults(int status) const
{
    if (status != ListStatus::None)
        return {status, {}};
    if (useDefaultValue())
        return {ListStatus::Normal, {}, true};
    if (keywordCollection().useDefaultKeyword())
        return {ListStatus::Keyword, keywordCollection().defaultKeyword().globalName()};
    return {status, {}};
}

ZrEdPromptEditor::Outcome ZrEdPromptEditor::outcomeOfPick(int status, const ZrString& typed) const
{
    Outcome outcome = applyDefaults(status);
    if (outcome.status == ListStatus::None && !allowNone())
        outcome.status = ListStatus::Cancelled;
    if (outcome.text.empty())
        outcome.text = typed;
    return outcome;
}

// Values

namespace
{

// Texts of numbers that are longer than this aren't shown.
constexpr std::size_t longestDefault = 255;

using Convert = int (*)(double, ZrString&, int, int);
ZrString shown(Convert convert, double value)
{
    ZrString text;
    return convert(value, text, -1, -1) == ListStatus::Normal && text.size() <= longestDefault ? text
                                                                                               : ZrString();
}

template <class Outcome, class Result, class Value>
void fill(Result& result, const Outcome& outcome, const Value& value)
{
    result.initResult(outcome.status, outcome.text);
    result.setValue(value);
}

} // namespace

void ZrEdPromptPoint::getPoint(ZrEdPromptPointResult& result)
{
    initGet();
    ZrGePoint3d point;
    const int status = zredGetPoint(base(), displayString().c_str(), point.data());
    fill(result, applyDefaults(status), point);
}

void ZrEdPromptCorner::getCorner(ZrEdPromptPointResult& result)
{
    initGet();
    ZrGePoint3d point;
    const int status = zredGetCorner(m_first.data(), displayString().c_str(), point.data());
    fill(result, applyDefaults(status), point);
}

void ZrEdPromptDistance::getDistance(ZrEdPromptDoubleResult& result)
{
    initGet();
    double value = 0;
    const Outcome outcome = applyDefaults(zredGetDist(base(), displayString().c_str(), &value));
    fill(result, outcome, outcome.isDefault ? defaultValue() : value);
}
ZrString ZrEdPromptDistance::defaultValueString() const
{
    return shown(zrdbRToS, defaultValue());
}

void ZrEdPromptDouble::getDouble(ZrEdPromptDoubleResult& result)
{
    initGet();
    double value = 0;
    const Outcome outcome = applyDefaults(zredGetReal(displayString().c_str(), &value));
    fill(result, outcome, outcome.isDefault ? defaultValue() : value);
}
ZrString ZrEdPromptDouble::defaultValueString() const
{
    return shown(zrdbRToS, defaultValue());
}

void ZrEdPromptInteger::getInteger(ZrEdPromptIntegerResult& result)
{
    initGet();
    int value = 0;
    const ZrString text = displayString();
    const int status = m_areChecked && m_lower <= m_upper ? zredGetInt(text.c_str(), value, m_lower, m_upper)
                                                          : zredGetShort(text.c_str(), &value);
    const Outcome outcome = applyDefaults(status);
    fill(result, outcome, outcome.isDefault ? defaultValue() : value);
}
ZrString ZrEdPromptInteger::defaultValueString() const
{
    return ZrString::format(L"%d", defaultValue());
}

void ZrEdPromptAngle::getAngle(ZrEdPromptDoubleResult& result)
{
    initGet();
    double value = 0;
    const auto ask = m_usesAngleBase ? zredGetAngle : zredGetOrient;
    const Outcome outcome = applyDefaults(ask(base(), displayString().c_str(), &value));
    fill(result, outcome, outcome.isDefault ? defaultValue() : value);
}
ZrString ZrEdPromptAngle::defaultValueString() const
{
    const Convert fromBase = zrdbAngToS, fromAxis = zrdbRawAngToS;
    return shown(m_usesAngleBase ? fromBase : fromAxis, defaultValue());
}

// Words

void ZrEdPromptString::getString(ZrEdPromptResult& result)
{
    if (keywordCollection().count() > 0)
        return;
    ZrString text;
    const int status = zredGetString(m_allowsSpaces, displayString().c_str(), text);
    if (useDefaultValue() && status == ListStatus::Normal && text.empty())
        text = defaultValue();
    result.initResult(status, text);
}

void ZrEdPromptKeyword::getKeyword(ZrEdPromptResult& result)
{
    initGet();
    ZrString chosen;
    Outcome outcome = applyDefaults(zredGetKword(displayString().c_str(), chosen));
    if (outcome.status == ListStatus::Normal)
        outcome.text = chosen;
    result.initResult(outcome.status == ListStatus::Keyword ? ListStatus::Normal : outcome.status,
                      outcome.text);
}

void ZrEdPromptKeyword::getKeyword(ZrEdPromptKeywordResult& result)
{
    getKeyword(static_cast<ZrEdPromptResult&>(result));
    for (int i = 0; result.status() == Zorv::eNormal && i < keywordCollection().count(); ++i)
        if (keywordCollection()[i].globalName() == result.value())
            result.setIndex(i);
}
