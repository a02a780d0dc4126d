// Followers that can't follow yet, because they are erased or their layers are closed, and what they miss
// meanwhile.
#pragma once

#include <map>
#include <utility>

#include "application/current_drawing.h"
#include "runtime/ZrDbObjectId.h"

template <class Change> class FollowersBehind // a set of what has changed, or more, which goes on
{
public:
    using Changes = std::map<ZrDbObjectId, Change>;
    using Test = bool (*)(ZrDbObjectId follower);

    explicit FollowersBehind(Test mustWait) : m_mustWait(mustWait) {}

    void add(ZrDbObjectId follower, Change&& missed)
    {
        if (const auto [known, isNew] = m_behind.try_emplace(follower, std::move(missed)); !isNew)
            goOn(known->second, missed);
    }
    void add(Changes&& missed) { m_behind.merge(missed); }

    // Those that can follow now, and what others have missed before.
    void joinWith(Changes& followers)
    {
        for (auto each = m_behind.begin(); each != m_behind.end();) {
            const auto behind = each++;
            auto& [id, missed] = *behind;
            const auto later = followers.find(id);
            if (later == followers.end() && (id.database() != curDwg || m_mustWait(id)))
                continue;
            if (later != followers.end())
                goOn(missed, later->second);
            m_caughtUp.insert_or_assign(id, missed);
            followers.insert_or_assign(id, std::move(missed));
            m_behind.erase(behind);
        }
    }

    void takeFrom(Changes& followers)
    {
        for (auto each = followers.begin(); each != followers.end();) {
            const auto follower = each++;
            if (m_mustWait(follower->first))
                m_behind.insert(followers.extract(follower));
        }
    }

    // U has closed their layers or erased them again, or brought them back as they had been before.
    void followUndo()
    {
        Changes all = std::exchange(m_behind, {});
        all.merge(std::exchange(m_caughtUp, {}));
        for (auto& [id, missed] : all)
            (m_mustWait(id) ? m_behind : m_caughtUp).emplace(id, std::move(missed));
    }

    void forgetAllOf(const ZrDbDatabase* drawing)
    {
        for (Changes* const all : {&m_behind, &m_caughtUp})
            std::erase_if(*all, [=](const auto& each) { return each.first.database() == drawing; });
    }

    Changes& behind() { return m_behind; }

private:
    static void goOn(Change& missed, const Change& later)
    {
        if constexpr (requires { missed.goOn(later); })
            missed.goOn(later);
        else
            missed.insert(later.begin(), later.end());
    }

    const Test m_mustWait;
    Changes m_behind;
    Changes m_caughtUp; // since nothing keeps them any more
};
