#include "LibraryCommon/GDCVpdfNetSettings.h"

#include <cstdlib>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "NetworkSupportLayer/ftp/GNFtpConnection.h"
#include "NetworkSupportLayer/module/GNException.h"

namespace {

const GText kNoConnection{GDException::kNoConnection,
                          "Could not connect to the VeltraceNet server. Please check your internet connection."};
const GText kNotLoggedOn{GDException::kNotLoggedOn,
                         "Could not log onto the VeltraceNet server.  Please check your login and password."};
const GText kNoServer{
    GDException::kNoServer,
    "Could not connect to the VeltraceNet server.  The server might be down, please try again later."};
const GText kUnknownProblem{
    GDException::kUnknownProblem,
    "Unknown problem with the VeltraceNet server.  The server might be down, please try again later."};
const GText kNoLocalFile{
    GDException::kNoLocalFile,
    "Could not access file on your computer.  Please make sure you have sufficient access rights."};

std::int32_t ExplainFailure(std::int32_t code) {
  constexpr struct {
    std::int32_t first, last, message;
  } kRows[] = {
      {10111003, 10111003, GDException::kNoConnection},  // no host, or none by that name
      {10111005, 10111005, GDException::kNoConnection}, {10111101, 10111104, GDException::kNoConnection},
      {10111026, 10111026, GDException::kNotLoggedOn},  {10111004, 10111004, GDException::kNoServer},
      {10111010, 10111010, GDException::kNoServer},  // timed out
      {10111062, 10111098, GDException::kNoServer},  // what the system says of connections
      {10111132, 10111132, GDException::kNoServer},  // dropped
      {10111022, 10111025, GDException::kNoLocalFile},
  };
  for (const auto& row : kRows) {
    if (code >= row.first && code <= row.last) return row.message;
  }
  return GDException::kUnknownProblem;
}

struct StatusFolder {
  StatusFolder() {
    GFileSystem::CreateUniqueFolderPath(
        GPathName(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), GPathName("Status_XXXXXXXXX")), path);
  }
  StatusFolder(const StatusFolder&) = delete;
  StatusFolder& operator=(const StatusFolder&) = delete;
  ~StatusFolder() { GFileSystem::DeleteFolderNoThrow(path); }

  GPathName path;
};

std::string Download(const GDCVpdfNetConnection& connection, const std::string& name) {
  const StatusFolder folder;
  const GPathName path(folder.path, GPathName("status"));
  GNFtpConnection session;
  session.Connect(connection.host, connection.user, connection.password, static_cast<std::uint32_t>(connection.timeout),
                  static_cast<std::uint16_t>(connection.port));
  session.DownloadWithProgress(GBuffer(name), path, nullptr);
  GFileInStream file(path);
  GBuffer text;
  constexpr std::int64_t kLongestAnswer = 1 << 20;
  if (file.GetLength() > kLongestAnswer) throw GDException(GDException::kUnknownProblem);
  GInStreamReadAll(file, text);
  return text.ToStdString();
}

}  // namespace

std::int32_t GDCVpdfNetSettings::CheckStatus() const {
  constexpr std::string_view kKey = "status=";
  constexpr long kLastStatus = 3;
  std::string text;
  try {
    text = Download(connection_, identity1_.ToUTF8() + "_" + identity2_.ToUTF8() + ".txt");
  } catch (const GDException&) {
    throw;
  } catch (const GNException& exception) {
    throw GDException(ExplainFailure(exception.GetCode()));
  } catch (const GAbortException&) {
    throw;
  } catch (const GException&) {  // of the file system
    throw GDException(GDException::kNoLocalFile);
  }
  const std::size_t at = text.find(kKey);
  const long status = at == text.npos ? 0 : std::strtol(text.c_str() + at + kKey.size(), nullptr, 10);
  if (status < 0 || status > kLastStatus) throw GDException(GDException::kUnknownProblem);
  return static_cast<std::int32_t>(status);
}
