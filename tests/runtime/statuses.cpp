/*
 * Builds a list of the statuses by macro and fails when two of them share a text.
 */
#include "runtime/status.h"

#include <set>

TEST(Statuses, HaveOneTextEach)
{
    std::set<std::wstring> texts;
    for (const auto status : {
#define ZR_STATUS(number, name, text) Zorv::name,
#include "runtime/status.inc"
#undef ZR_STATUS
         }) {
        EXPECT_TRUE(texts.insert(zorvErrorStatusText(status)).second) << status;
    }
}
