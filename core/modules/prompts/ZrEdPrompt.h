// Questions as objects, for applications: message, words, default, and what is accepted.
//
//     ZrEdPromptDistance prompt;
//     prompt.setMessageAndKeywords(L"Specify radius [Diameter]", L"Diameter");
//     prompt.setDefaultValue(2.5);
//     prompt.setUseDefaultValue(true);
//     ZrEdPromptDoubleResult radius;
//     prompt.getDistance(radius);
//
// Points are in the user's coordinate system, angles are radians.
#pragma once

#include "input/ZrEdKeywordCollection.h"
#include "modules/prompts/ZrEdPromptResult.h"

class ZrEdPrompt
{
public:
    virtual ~ZrEdPrompt() = default;

    const ZrString& message() const { return m_message; }
    void setMessage(const ZrString& message) { m_message = message; }
    // Of one text, see ZrEdPromptParser. False: there are no words then.
    bool setMessageAndKeywords(const ZrString& text, const ZrString& globalNames);
    bool setMessageAndKeywords(const ZrString& text, const std::vector<ZrString>& globalNames);
    bool appendKeywordsToMessage() const { return m_appendsKeywords; }
    void setAppendKeywordsToMessage(bool appends) { m_appendsKeywords = appends; }

    const ZrEdKeywordCollection& keywordCollection() const { return m_keywords; }
    bool setDefaultKeyword(const ZrString& name) { return m_keywords.setDefaultKeyword(name); }
    bool setKeywordEnabled(const ZrString& name, bool on) { return m_keywords.setKeywordEnabled(name, on); }
    bool setKeywordVisible(const ZrString& name, bool on) { return m_keywords.setKeywordVisible(name, on); }

    ZrString displayString() const; // what the user reads

protected:
    bool useDefaultValue() const { return m_usesDefault; } // for Enter
    void setUseDefaultValue(bool uses) { m_usesDefault = uses; }
    virtual ZrString defaultValueString() const { return {}; }

private:
    ZrString m_message;
    ZrEdKeywordCollection m_keywords;
    bool m_appendsKeywords = true, m_usesDefault = false;
};

class ZrEdPromptEditor : public ZrEdPrompt
{
public:
    bool allowNone() const;
    bool allowZero() const;
    bool allowNegative() const;
    bool limitsChecked() const;
    bool useDashedLine() const;
    bool only2d() const;
    bool allowArbitraryInput() const; // any text
    void setAllowNone(bool allows);
    void setAllowZero(bool allows);
    void setAllowNegative(bool allows);
    void setLimitsChecked(bool checks);
    void setUseDashedLine(bool dashed);
    void setOnly2d(bool flat);
    void setAllowArbitraryInput(bool allows);

protected:
    void initGet(); // for the next request
    struct Outcome {
        int status; // ListStatus
        ZrString text;
        bool isDefault = false; // Enter stands for the default value
    };
    Outcome applyDefaults(int status) const;
    // Of a click on an object. Enter cancels where it isn't allowed.
    Outcome outcomeOfPick(int status, const ZrString& typed) const;

private:
    int m_rules = 0; // InputRule
    void set(int rule, bool on) { m_rules = on ? m_rules | rule : m_rules & ~rule; }
};

// Where a rubber band begins.
class ZrEdPromptBasePoint
{
public:
    const ZrGePoint3d& basePoint() const { return m_point; }
    void setBasePoint(const ZrGePoint3d& point) { m_point = point; }
    bool useBasePoint() const { return m_isUsed; }
    void setUseBasePoint(bool uses) { m_isUsed = uses; }

protected:
    const double* base() const { return m_isUsed ? m_point.data() : nullptr; }

private:
    ZrGePoint3d m_point;
    bool m_isUsed = false;
};

// One that Enter can stand for.
template <class Value> class ZrEdPromptDefault
{
public:
    const Value& defaultValue() const { return m_default; }
    void setDefaultValue(const Value& value) { m_default = value; }

private:
    Value m_default{};
};

class ZrEdPromptPoint : public ZrEdPromptEditor, public ZrEdPromptBasePoint
{
public:
    void getPoint(ZrEdPromptPointResult& result);
};

class ZrEdPromptCorner : public ZrEdPromptEditor
{
public:
    const ZrGePoint3d& basePoint() const { return m_first; } // the other corner
    void setBasePoint(const ZrGePoint3d& point) { m_first = point; }
    void getCorner(ZrEdPromptPointResult& result);

private:
    ZrGePoint3d m_first;
};

class ZrEdPromptNumerical : public ZrEdPromptEditor
{
public:
    using ZrEdPrompt::setUseDefaultValue;
    using ZrEdPrompt::useDefaultValue;
};

class ZrEdPromptDistance : public ZrEdPromptNumerical,
                           public ZrEdPromptBasePoint,
                           public ZrEdPromptDefault<double>
{
public:
    void getDistance(ZrEdPromptDoubleResult& result);

protected:
    ZrString defaultValueString() const override;
};

class ZrEdPromptDouble : public ZrEdPromptNumerical, public ZrEdPromptDefault<double>
{
public:
    void getDouble(ZrEdPromptDoubleResult& result);

protected:
    ZrString defaultValueString() const override;
};

class ZrEdPromptInteger : public ZrEdPromptNumerical, public ZrEdPromptDefault<int>
{
public:
    int lowerLimit() const { return m_lower; }
    int upperLimit() const { return m_upper; }
    bool lowerUpperLimitsChecked() const { return m_areChecked; }
    void setLowerLimit(int limit) { m_lower = limit; }
    void setUpperLimit(int limit) { m_upper = limit; }
    void setLowerUpperLimitsChecked(bool checks) { m_areChecked = checks; }
    void getInteger(ZrEdPromptIntegerResult& result); // without limits up to 16 bits

protected:
    ZrString defaultValueString() const override;

private:
    int m_lower = 0, m_upper = 0;
    bool m_areChecked = false;
};

class ZrEdPromptAngle : public ZrEdPromptEditor, public ZrEdPromptBasePoint, public ZrEdPromptDefault<double>
{
public:
    using ZrEdPrompt::setUseDefaultValue;
    using ZrEdPrompt::useDefaultValue;
    bool useAngleBase() const { return m_usesAngleBase; } // ANGBASE; else from the user's X axis
    void setUseAngleBase(bool uses) { m_usesAngleBase = uses; }
    void getAngle(ZrEdPromptDoubleResult& result);

protected:
    ZrString defaultValueString() const override;

private:
    bool m_usesAngleBase = false;
};

// Without words: a prompt that has some doesn't ask.
class ZrEdPromptString : public ZrEdPromptEditor, public ZrEdPromptDefault<ZrString>
{
public:
    using ZrEdPrompt::setUseDefaultValue;
    using ZrEdPrompt::useDefaultValue;
    bool allowSpaces() const { return m_allowsSpaces; } // else they end the text
    void setAllowSpaces(bool allows) { m_allowsSpaces = allows; }
    void getString(ZrEdPromptResult& result);

protected:
    ZrString defaultValueString() const override { return defaultValue(); }

private:
    bool m_allowsSpaces = false;
};

class ZrEdPromptKeyword : public ZrEdPromptEditor
{
public:
    void getKeyword(ZrEdPromptResult& result); // eNormal: a word was chosen
    void getKeyword(ZrEdPromptKeywordResult& result);
};
