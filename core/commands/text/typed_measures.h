// Dimensions with typed texts go on to say what they said. Whoever changes what they measure hears of it.
#pragma once

#include <map>

#include "database/ZrDbObjectReactor.h"

class TypedMeasures : public ZrDbDatabaseReactor
{
public:
    void begin(); // of a command
    void end(bool tells);

    void objectOpenedForModify(const ZrDbDatabase* drawing, const ZrDbObject* object) override;
    void goodbye(const ZrDbDatabase* drawing) override;

private:
    ZrDbDatabase* m_drawing = nullptr;
    std::uint64_t m_firstHandle = 0; // of what the command adds: that is scaled until it lies in its place
    std::map<ZrDbObjectId, double> m_before;
};
