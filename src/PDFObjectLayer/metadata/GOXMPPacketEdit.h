#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

// Edits in the text of a packet: all other bytes stay. The packet is taken for sound RDF in single bytes: who can't be
// sure has the result parsed.

// Gives a simple top-level property another value, or adds it. The prefix serves where the packet has none for the
// schema, and the value must need no escaping.
void GOSetPacketValue(std::string& packet, std::string_view schema, std::string_view prefix, std::string_view name,
                      std::string_view value);

// Takes out the top-level properties that it names, and each rdf:Description that had nothing else.
using GOPacketPropertyTest = std::function<bool(std::string_view schema, std::string_view name)>;
void GORemovePacketProperties(std::string& packet, const GOPacketPropertyTest& isMeant);

// The top-level properties of a schema, each with "Bag", "Seq" or "Alt" when it stands there as such a list. The items
// of the last must name their languages.
std::map<std::string, std::string> GOGetPacketForms(std::string_view packet, std::string_view schema);

// Moves a top-level property from the toolkit's one rdf:Description into another of its own behind it.
void GOSeparatePacketProperty(std::string& packet, std::string_view schema, std::string_view name);

// Adds an element rdf:Description, in the toolkit's form, behind the others and about the same thing as they.
bool GOAddPacketDescription(std::string& packet, std::string_view description);

// The items of a top-level array, which count from 1. The texts hold whole elements with all namespaces that they need.
std::string GOGetPacketItems(const std::string& packet, std::string_view schema, std::string_view name);
bool GOAddPacketItems(std::string& packet, std::string_view schema, std::string_view name, std::string_view items);
void GORemovePacketItems(std::string& packet, std::string_view schema, std::string_view name,
                         const std::vector<std::int32_t>& indices);
