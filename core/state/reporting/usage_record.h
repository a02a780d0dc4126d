// One record for an installed client, which has it when this ends. False without a client: what nobody wants
// needn't be gathered.
#pragma once

#include "reporting/usage_client.h"

// Brackets one record: the constructor opens the waypoint and then the state, the destructor
// closes them in reverse, and what add passes on falls between. The client is chosen once, at
// construction, so begin and end reach the same one even if another is registered meanwhile. It
// must therefore outlive the record.
class UsageRecord
{
public:
    UsageRecord(const wchar_t* waypoint, const wchar_t* state)
        : m_client(zrtallyUtil()->isOperational() ? zrtallyUtil() : nullptr), m_waypoint(waypoint)
    {
        if (!m_client)
            return;
        m_client->beginWaypointTransaction(waypoint, false);
        m_client->beginStateTransaction(state, false);
    }
    ~UsageRecord()
    {
        if (!m_client)
            return;
        m_client->endStateTransaction(false);
        m_client->endWaypointTransaction(m_waypoint, false);
    }
    // A copy would end the same transaction a second time.
    UsageRecord(const UsageRecord&) = delete;
    UsageRecord& operator=(const UsageRecord&) = delete;

    explicit operator bool() const { return m_client; }

    void add(const wchar_t* attribute, const wchar_t* text)
    {
        if (m_client)
            m_client->addStringAttToStateTrans(attribute, text);
    }
    void add(const wchar_t* attribute, int number)
    {
        if (m_client)
            m_client->addIntAttToStateTrans(attribute, number);
    }
    void add(const wchar_t* attribute, double number)
    {
        if (m_client)
            m_client->addDoubleAttToStateTrans(attribute, number);
    }
    void add(const wchar_t* attribute, bool answer)
    {
        if (m_client)
            m_client->addBoolAttToStateTrans(attribute, answer);
    }

private:
    ZrTallyUtil* const m_client;
    // Kept because the closing call names the waypoint again.
    const ZrString m_waypoint;
};
