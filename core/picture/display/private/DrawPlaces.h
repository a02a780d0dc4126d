// Where an object's graphics go among those that are there: over what lies below it in its block. Users may
// have changed that order; reading it costs time, so it is kept until somebody forgets it.
#pragma once

#include <map>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "database/stub.h"

class ZrDisplay;

class DrawPlaces
{
public:
    struct Place {
        const ZrDbStub* below = nullptr; // drawn; null: nothing is
        bool isHighest = false;          // of all objects, drawn or not
    };

    Place of(const ZrDbStub& entity, const ZrDisplay& display);
    bool isAsMade(ZrDbStub* block) { return orderOf(block).sorted.empty(); }
    void move(const ZrDbStub& entity, std::uint64_t key); // it has this one now, and nothing else has changed
    void forget()
    {
        m_orders.clear();
        m_searchedFrom = m_found = {};
    }

private:
    struct Order {
        // Key, whether it is listed, and handle: what decides in that order.
        using Rank = std::tuple<std::uint64_t, bool, std::uint64_t>;
        Rank rankOf(const ZrDbStub* entity) const;
        bool has(const ZrDbStub& entity) const;

        std::vector<const ZrDbStub*> sorted;                     // by rank; empty: they lie as they were made
        std::unordered_map<const ZrDbStub*, std::uint64_t> keys; // of those that were moved
    };

    // JOIN, PEDIT and undo take objects to another place among the others, which gives them another number.
    struct Mark {
        Mark(const ZrDbStub* object = nullptr) : entity(object), number(object ? object->sequenceNumber() : 0)
        {
        }
        bool isWhereItWas() const { return !entity || entity->sequenceNumber() == number; }

        const ZrDbStub* entity;
        std::uint32_t number;
    };

    Order& orderOf(ZrDbStub* block);
    const ZrDbStub* drawnBelow(const ZrDbStub& entity, const ZrDisplay& display);

    std::map<const ZrDbStub*, Order> m_orders;
    Mark m_searchedFrom, m_found; // the last time
};
