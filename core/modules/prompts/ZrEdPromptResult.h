// What came of a prompt: how it ended, a word or text, and the value.
#pragma once

#include "geometry/matrices.h"
#include "requests/prompt_status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrEdPromptResult
{
public:
    virtual ~ZrEdPromptResult() = default;

    // eNone: Enter. eKeyword: resultString is the keyword's name for programs, or the text that was typed.
    Zorv::PromptStatus status() const { return m_status; }
    const ZrString& resultString() const { return m_text; }

    // For prompts. A keyword without a name is the one that was typed last.
    void initResult(int status, const ZrString& text);
    void setResultString(const ZrString& text) { m_text = text; }

private:
    Zorv::PromptStatus m_status = Zorv::eNormal;
    ZrString m_text;
};

// Good after eNormal.
template <class Value> class ZrEdPromptValueResult : public ZrEdPromptResult
{
public:
    const Value& value() const { return m_value; }
    void setValue(const Value& value) { m_value = value; }

private:
    Value m_value{};
};
class ZrEdPromptPointResult : public ZrEdPromptValueResult<ZrGePoint3d>
{
};
class ZrEdPromptDoubleResult : public ZrEdPromptValueResult<double>
{
};
class ZrEdPromptIntegerResult : public ZrEdPromptValueResult<int>
{
};

class ZrEdPromptKeywordResult : public ZrEdPromptResult
{
public:
    const ZrString& value() const { return resultString(); }
    int index() const { return m_index; } // in the prompt's collection; −1: none
    void setIndex(int index) { m_index = index; }

private:
    int m_index = -1;
};

class ZrEdPromptEntityResult : public ZrEdPromptResult
{
public:
    const ZrDbObjectId& objectId() const { return m_entity; }
    const ZrGePoint3d& pickedPoint() const { return m_point; }
    void setObjectId(const ZrDbObjectId& entity) { m_entity = entity; }
    void setPickedPoint(const ZrGePoint3d& point) { m_point = point; }

private:
    ZrDbObjectId m_entity;
    ZrGePoint3d m_point;
};

// The innermost entity, and where the blocks that it is in lie. The innermost block is the first.
class ZrEdPromptNestedEntityResult : public ZrEdPromptEntityResult
{
public:
    const ZrGeMatrix3d& transform() const { return m_transform; }
    const ZrArray<ZrDbObjectId>& containers() const { return m_containers; }
    void setNesting(const ZrGeMatrix3d& transform, const ZrArray<ZrDbObjectId>& containers)
    {
        m_transform = transform;
        m_containers = containers;
    }

private:
    ZrGeMatrix3d m_transform;
    ZrArray<ZrDbObjectId> m_containers;
};

class ZrEdPromptFileNameResult : public ZrEdPromptResult
{
public:
    bool readOnly() const { return m_readOnly; } // the user wants to read only
    void setReadOnly(bool readOnly) { m_readOnly = readOnly; }

private:
    bool m_readOnly = false;
};
