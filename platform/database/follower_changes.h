// Locked layers keep users from changing what lies on them. A dimension there still measures what it is tied
// to, and a border of a sheet still goes with its viewport: that is nobody's edit.
#pragma once

namespace zr
{
// While one lives, its thread changes followers wherever they lie.
class FollowerChanges
{
public:
    FollowerChanges();
    ~FollowerChanges();
    FollowerChanges(const FollowerChanges&) = delete;
    FollowerChanges& operator=(const FollowerChanges&) = delete;
};
} // namespace zr
