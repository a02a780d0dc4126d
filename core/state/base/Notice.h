// Something that a lower folder tells to whoever stands above it and wants to know.
#pragma once

#include <vector>

template <class... Values> class Notice
{
public:
    using Follower = void (*)(Values...);

    bool follow(Follower function) // true, so that a constant can register
    {
        m_followers.push_back(function);
        return true;
    }
    void tell(Values... values) const
    {
        for (const Follower each : m_followers)
            each(values...);
    }

private:
    std::vector<Follower> m_followers;
};
