#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GSubject.h"
#include "VeltracePDFCoreLayer/format/Certificate.h"
#include "VeltracePDFCoreLayer/sessions/GvwUserInfo.h"

// Who edits in this process, and on which machine: sessions take it along. Its observers hear when that changes.
class GvwCoreLayer final : public GSubject {
 public:
  static GvwCoreLayer* Instance();  // null while certification is stopped
  enum Message : std::int32_t { kSystemInfoChanged, kOperatorInfoChanged };

  GvwCoreLayer();
  ~GvwCoreLayer() override;

  const GvwSystemIdentity& GetSystemInfo() const { return system_; }
  void SetSystemInfo(const GvwSystemIdentity& info);
  const GvwOperatorInfo& GetOperatorInfo() const { return operator_; }
  void SetOperatorInfo(const GvwOperatorInfo& info);

  // The kinds of change as masks of GOVCertify and as the paths that certification records use. An unknown path means
  // everything; a part of a kind that has no path of its own becomes the whole kind.
  static std::uint32_t ZonesToMask(const VT2::Zones& zones);
  static VT2::Zones MaskToZones(std::uint32_t mask);

 private:
  GvwSystemIdentity system_;
  GvwOperatorInfo operator_;
};

// Counted.
void StartCoreLayerModule();
void StopCoreLayerModule();
