// Applications that take part when a file is chosen or looked for, in the order in which they are asked.
#pragma once

#include <algorithm>
#include <vector>

#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

template <class Callback> class FileClients
{
public:
    // A primary one goes before all others. One application may be there several times.
    Zorv::ErrorStatus change(const wchar_t* name, Callback callback, bool unregister, bool asPrimary = false)
    {
        if (!name || !callback)
            return Zorv::eBadArgument;
        if (!unregister) {
            m_clients.insert(asPrimary ? m_clients.begin() : m_clients.end(), {name, callback, asPrimary});
            return Zorv::eOk;
        }
        const auto found =
            std::ranges::find_if(m_clients, [&](const Client& client) { return client.name == name; });
        if (found == m_clients.end())
            return Zorv::eKeyNotFound;
        m_clients.erase(found);
        return Zorv::eOk;
    }

    const wchar_t* primary() const
    {
        return m_clients.empty() || !m_clients.front().isPrimary ? nullptr : m_clients.front().name.c_str();
    }
    void appendNames(ZrArray<const wchar_t*>& names) const
    {
        for (const Client& client : m_clients)
            names.append(client.name);
    }
    // A client may register or go while it is called.
    std::vector<Callback> callbacks() const
    {
        std::vector<Callback> all;
        for (const Client& client : m_clients)
            all.push_back(client.callback);
        return all;
    }

private:
    struct Client {
        ZrString name;
        Callback callback;
        bool isPrimary;
    };
    std::vector<Client> m_clients;
};
