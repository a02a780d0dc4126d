// What was traced, for who looks for a fault in it.
#pragma once

#include <string>
#include <vector>

#include "boundaries/traced_area.h"

// As JSON: a list for each chain, with its curves in their order. The extension of the path becomes ".json".
// False: the file can't be written.
bool export_vertex_chain_list(const std::vector<TracedLoop>& chains, std::string path);
