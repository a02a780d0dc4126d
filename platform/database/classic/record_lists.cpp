/*
 * Keeps records of one fixed size behind each other in a byte buffer, with one place that reading
 * and writing share and move on. The place lies between 0 and the count of records: at the count,
 * reading ends and writing appends. A list from newlst lives until frelst deletes it.
 */
#include <algorithm>
#include <cstring>
#include <vector>

#include "database/classic_files.h"

struct lstdsc {
    std::size_t recordSize;
    std::vector<char> bytes;
    std::size_t place = 0; // a record's number

    std::size_t count() const { return bytes.size() / recordSize; }
    char* at(std::size_t record) { return bytes.data() + record * recordSize; }
};

lstdsc* newlst(int recordSize, int)
{
    // At least 1, since count() divides by it.
    return new lstdsc{static_cast<std::size_t>(std::max(recordSize, 1)), {}, 0};
}

int wrlst(lstdsc* list, const void* record)
{
    // Before the end, the record at the place is overwritten; at the end, one is added.
    if (list->place >= list->count()) {
        list->bytes.resize(list->bytes.size() + list->recordSize);
        list->place = list->count() - 1;
    }
    std::memcpy(list->at(list->place++), record, list->recordSize);
    return 0;
}

int rdlst(lstdsc* list, void* record)
{
    if (list->place >= list->count())
        return -1;
    std::memcpy(record, list->at(list->place++), list->recordSize);
    return 0;
}

void rwdlst(lstdsc* list)
{
    list->place = 0;
}

void rwdwlst(lstdsc* list)
{
    list->place = 0;
    list->bytes.clear();
}

int lstseek(lstdsc* list, long record)
{
    // The count itself is allowed: it is the place for appending.
    if (record < 0 || static_cast<std::size_t>(record) > list->count())
        return -1;
    list->place = static_cast<std::size_t>(record);
    return 0;
}

long lsttell(const lstdsc* list)
{
    return static_cast<long>(list->place);
}

int poplst(lstdsc* list, void* record)
{
    if (!list->count())
        return -1;
    if (record)
        std::memcpy(record, list->at(list->count() - 1), list->recordSize);
    list->bytes.resize(list->bytes.size() - list->recordSize);
    // The place may have stood behind the record that is gone now.
    list->place = std::min(list->place, list->count());
    return 0;
}

void frelst(lstdsc* list)
{
    delete list;
}
