#pragma once

#include <cstdint>

class GString;

// Links from findings to the help on their checks. In a template "%1" stands for the topic and "%2" for the language.
// No template is built in, and without one there are no links.

// That of the current configuration; empty for none.
void GrSetHelpLinkTemplate(const GString& linkTemplate);
// That one, else the layout's, else the next.
GString GrChooseHelpLinkTemplate(const GString& ofLayout, const GString& productName);
// The preference "OnlineHelpURLTemplate" of the section "LumarinReport", with the product and its version added.
GString GrMakeOnlineHelpURL(const GString& productName);

// False, and nothing is written, without a template and for a check that has no topic.
bool GrGetHelpLink(const GString& linkTemplate, std::int32_t visitorID, GString& topic, GString& link);
