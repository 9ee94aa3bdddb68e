#pragma once

#include <string>
#include <string_view>

// Gives a simple top-level property another value in the text of a packet, or adds it; all other bytes stay. The
// prefix serves where the packet has none for the schema, and the value must need no escaping. The packet is taken for
// sound RDF in single bytes: who can't be sure has the result parsed.
void GOSetPacketValue(std::string& packet, std::string_view schema, std::string_view prefix, std::string_view name,
                      std::string_view value);
