// What a jig asks while it drags, as objects: several questions one after the other.
//
//     ZrEdJigPrompts prompts(this);
//     ZrEdPromptPointResult centre;
//     prompts.acquirePoint({L"Centre"}, centre);
#pragma once

#include "modules/prompts/ZrEdPrompt.h"
#include "requests/ZrEdJig.h"

class ZrEdJigPromptOptions : public ZrEdPrompt
{
public:
    // A message, or one with words for which the names for programs follow; see ZrEdPromptParser.
    ZrEdJigPromptOptions(const ZrString& message = {}, const ZrString& globalNames = {})
    {
        globalNames.empty() ? setMessage(message) : void(setMessageAndKeywords(message, globalNames));
    }

    using ZrEdPrompt::setUseDefaultValue;
    using ZrEdPrompt::useDefaultValue;
    int specialCursorType() const { return m_cursor; }   // ZrEdJig::setSpecialCursorType
    int userInputControls() const { return m_controls; } // ZrEdJig::UserInputControls
    void setSpecialCursorType(int type) { m_cursor = type; }
    void setUserInputControls(int controls) { m_controls = controls; }

private:
    int m_cursor = 0, m_controls = 0;
};

template <class Value>
class ZrEdJigPromptGeometryOptions : public ZrEdJigPromptOptions,
                                     public ZrEdPromptBasePoint,
                                     public ZrEdPromptDefault<Value>
{
public:
    using ZrEdJigPromptOptions::ZrEdJigPromptOptions;
};

// Points are in world coordinates.
class ZrEdJigPromptPointOptions : public ZrEdJigPromptGeometryOptions<ZrGePoint3d>
{
public:
    using ZrEdJigPromptGeometryOptions::ZrEdJigPromptGeometryOptions;
};
class ZrEdJigPromptDistanceOptions : public ZrEdJigPromptGeometryOptions<double>
{
public:
    using ZrEdJigPromptGeometryOptions::ZrEdJigPromptGeometryOptions;
};

class ZrEdJigPromptAngleOptions : public ZrEdJigPromptGeometryOptions<double>
{
public:
    ZrEdJigPromptAngleOptions(const ZrString& message = {}, const ZrString& globalNames = {})
        : ZrEdJigPromptGeometryOptions(message, globalNames)
    {
        setUseBasePoint(true);
    }
};

class ZrEdJigPromptStringOptions : public ZrEdJigPromptOptions, public ZrEdPromptDefault<ZrString>
{
public:
    using ZrEdJigPromptOptions::ZrEdJigPromptOptions;
};

class ZrEdJigPrompts
{
public:
    explicit ZrEdJigPrompts(ZrEdJig* jig) : m_jig(jig) {} // null: nothing is asked

    void acquirePoint(const ZrEdJigPromptPointOptions& options, ZrEdPromptPointResult& result);
    void acquireDistance(const ZrEdJigPromptDistanceOptions& options, ZrEdPromptDoubleResult& result);
    void acquireAngle(const ZrEdJigPromptAngleOptions& options, ZrEdPromptDoubleResult& result);
    void acquireString(const ZrEdJigPromptStringOptions& options, ZrEdPromptResult& result);

    ZrEdJig::DragStatus dragStatus() const { return m_status; } // of the last question

private:
    void prepare(const ZrEdJigPromptOptions& options) const;
    bool finish(const ZrEdJigPromptOptions& options, ZrEdPromptResult& result) const; // by the default value
    template <class Options, class Result, class Value>
    void acquire(const Options& options, Result& result, ZrEdJig::DragStatus (ZrEdJig::*ask)(Value&),
                 ZrEdJig::DragStatus (ZrEdJig::*askFrom)(Value&, const ZrGePoint3d&));

    ZrEdJig* const m_jig;
    ZrEdJig::DragStatus m_status = ZrEdJig::Normal;
};
