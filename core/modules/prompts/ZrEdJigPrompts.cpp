#include "modules/prompts/ZrEdJigPrompts.h"

void ZrEdJigPrompts::prepare(const ZrEdJigPromptOptions& options) const
{
    const ZrString text = options.displayString();
    if (const wchar_t* const shown = m_jig->dispPrompt(); !shown || text != shown)
        m_jig->setDispPrompt(L"%s", text);
    m_jig->setSpecialCursorType(options.specialCursorType());
    m_jig->setUserInputControls(options.userInputControls());
    const ZrString words = options.keywordCollection().initGetString();
    m_jig->setKeywordList(words.empty() ? nullptr : words.c_str());
}

bool ZrEdJigPrompts::finish(const ZrEdJigPromptOptions& options, ZrEdPromptResult& result) const
{
    const ZrEdKeywordCollection& words = options.keywordCollection();
    switch (m_status) {
    case ZrEdJig::Normal: result.initResult(Zorv::eNormal, {}); return false;
    case ZrEdJig::Cancelled: result.initResult(Zorv::eCancel, {}); return false;
    case ZrEdJig::EndedByDevice: result.initResult(Zorv::eModeless, {}); return false;
    case ZrEdJig::Enter:
        if (options.useDefaultValue())
            result.initResult(Zorv::eNormal, {});
        else if (words.useDefaultKeyword())
            result.initResult(Zorv::eKeyword, words.defaultKeyword().globalName());
        else
            result.initResult(Zorv::eNone, {});
        return options.useDefaultValue();
    default: break;
    }
    if (m_status < 0)
        result.initResult(Zorv::eError, {});
    else if (m_status <= words.count())
        result.initResult(Zorv::eKeyword, words[m_status - 1].globalName());
    return false;
}

template <class Options, class Result, class Value>
void ZrEdJigPrompts::acquire(const Options& options, Result& result,
                             ZrEdJig::DragStatus (ZrEdJig::*ask)(Value&),
                             ZrEdJig::DragStatus (ZrEdJig::*askFrom)(Value&, const ZrGePoint3d&))
{
    if (!m_jig)
        return;
    prepare(options);
    Value value{};
    m_status = options.useBasePoint() ? (m_jig->*askFrom)(value, options.basePoint()) : (m_jig->*ask)(value);
    result.setValue(finish(options, result) ? options.defaultValue() : value);
}

void ZrEdJigPrompts::acquirePoint(const ZrEdJigPromptPointOptions& options, ZrEdPromptPointResult& result)
{
    acquire(options, result, &ZrEdJig::acquirePoint, &ZrEdJig::acquirePoint);
}

void ZrEdJigPrompts::acquireDistance(const ZrEdJigPromptDistanceOptions& options,
                                     ZrEdPromptDoubleResult& result)
{
    acquire(options, result, &ZrEdJig::acquireDist, &ZrEdJig::acquireDist);
}

void ZrEdJigPrompts::acquireAngle(const ZrEdJigPromptAngleOptions& options, ZrEdPromptDoubleResult& result)
{
    acquire(options, result, &ZrEdJig::acquireAngle, &ZrEdJig::acquireAngle);
}

// The pointer moves on while the user types.
void ZrEdJigPrompts::acquireString(const ZrEdJigPromptStringOptions& options, ZrEdPromptResult& result)
{
    if (!m_jig)
        return;
    prepare(options);
    ZrGePoint3d anywhere;
    m_status = m_jig->acquirePoint(anywhere);
    if (m_status == ZrEdJig::OtherInput) {
        ZrString text;
        m_status = m_jig->acquireString(text);
        if (!text.empty())
            result.setResultString(text);
    } else if (finish(options, result)) {
        result.setResultString(options.defaultValue());
    }
}
