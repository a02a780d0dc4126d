// What the commands of one document ask for.
#pragma once

#include <vector>

#include "requests/ZrEdInputPointManager.h"

class RolloverPrompts : public ZrEdInputContextReactor
{
public:
    enum class Selection { Several, One, Nested };

    explicit RolloverPrompts(ZrApDocument* document);

    bool isSelecting() const { return !m_open.empty(); }
    bool takesGroups() const { return m_open.empty() || m_open.back() == Selection::Several; }

    void beginEntsel(Text, int, Text) override { m_open.push_back(Selection::One); }
    void endEntsel(Status, ZrDbObjectId&, ZrGePoint3d&, const Text&) override { end(); }
    void beginNentsel(Text, bool, int, Text) override { m_open.push_back(Selection::Nested); }
    void endNentsel(Status, ZrDbObjectId, const ZrGePoint3d&, const ZrGeMatrix3d&, const resbuf*,
                    const Text&) override
    {
        end();
    }
    void beginSSGet(Text, int, Text, Text, const ZrArray<ZrGePoint3d>&, const resbuf*) override
    {
        m_open.push_back(Selection::Several);
    }
    void endSSGet(Status, const ZrArray<ZrDbObjectId>&) override { end(); }
    // A prompt that was unwound tells no end.
    void beginQuiescentState() override { m_open.clear(); }
    void endQuiescentState() override { m_open.clear(); }

private:
    void end()
    {
        if (!m_open.empty())
            m_open.pop_back();
    }

    std::vector<Selection> m_open;
};
