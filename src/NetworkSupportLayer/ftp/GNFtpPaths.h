#pragma once

#include <string>
#include <string_view>

// Paths on FTP servers: bytes with "/" between the names, compared as they are.

// The folder that holds it, with or without the "/" at its end; empty for "/" and for a bare name.
std::string GNFtpParentPath(std::string_view path, bool keepSlash);
std::string GNFtpLastName(std::string_view path);
// Absolute, without "." and "..", and without a "/" at the end.
std::string GNFtpNormalisePath(std::string_view path);
// The name itself when it is absolute.
std::string GNFtpJoinPath(std::string_view folder, std::string_view name);
std::string GNFtpResolvePath(std::string_view name, std::string_view base);
// "../x" for /a/x seen from /a/b. What is not absolute stays as it is.
std::string GNFtpRelativePath(std::string_view path, std::string_view base);
