// Programs beside this one that read the activity log. The settings of the machine name them; as long as they
// name none, nothing is started or asked.
#pragma once

#include <string>

struct TrailwiseLANSettings;

bool areThereCompanions();

// Those that don't run yet. One that fails is started again, a few times. Main thread.
void startCompanions(const TrailwiseLANSettings& places);

// Sends them a request, if one of this user answers. Takes a while, so call it on a worker.
void tellCompanions(const std::string& method, const std::string& path, const std::string& body);
