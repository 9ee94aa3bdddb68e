#pragma once

#include <cstdint>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "pdf-core/objects/GADoc.h"

// What a host's handle can stand for. Kinds are bit sets: a kind belongs to a family when it has no bit that the family
// lacks.
enum GLCKind : std::uint32_t {
  kGLCPDF = 0x10010F,
  kGLCReport1 = 0x100201,
  kGLCReport2 = 0x100202,
  kGLCReportFragment = 0x100204,
  kGLCReports = 0x10020F,  // family
  kGLCProfile = 0x100401,
  kGLCActionList = 0x100402,
  kGLCMutators = 0x10040F,  // family of the two before
  kGLCActionListDatabase = 0x100801,
  kGLCProfileDatabase = 0x100802,
  kGLCEditLog = 0x100803,
  kGLCQueue = 0x100804,
  kGLCOutputIntent = 0x100805,
  kGLCGlobalChange = 0x100806,
  kGLCLibraryColor = 0x100807,
  kGLCVariableSet = 0x100808,
  kGLCFolder = 0x200FFF,
  kGLCFolderIterator = 0x40010F,
  kGLCIterators = 0x400FFF,  // family
  kGLCConfiguration = 0x800FFF,
  kGLCUnknown = 0x40000000,
};
inline bool GLCIsOfFamily(std::uint32_t kind, std::uint32_t family) { return (kind | family) == family; }

// The kind of a file or folder, told from its content.
std::uint32_t GLCDetectFileKind(const GPathName& path);
std::uint32_t GLCGetKindOfPDF(const GADoc& doc);
// The result code of a failed opening: what concerns passwords and encryption becomes the code for that, what has no
// PDF structure at all a file of unknown kind. Only inside a catch block; passes on what is neither.
[[noreturn]] void GLCThrowOpenError();

class GLCItem {
 public:
  GLCItem() = default;
  GLCItem(const GLCItem&) = delete;
  GLCItem& operator=(const GLCItem&) = delete;
  virtual ~GLCItem() = default;
  virtual std::uint32_t GetClassCode() const = 0;
};

// A document that handles share. Its content is there between the first Open and the last Close.
class GLCDocument : public GLCItem, public GRefCount {
 public:
  explicit GLCDocument(const GPathName& path) { SetPath(path); }

  // Empty while there is no file.
  const GPathName& GetPath() const { return path_; }
  // Whether the path still leads to the file that was opened or saved last, as it was then.
  bool IsFileUnchanged() const { return GFileIdentity::OfPath(path_) == identity_; }
  void Open() {
    if (openCount_ == 0) Load();
    ++openCount_;
  }
  void Close() {
    if (openCount_ > 0 && --openCount_ == 0) Unload();
  }
  bool IsOpen() const { return openCount_ > 0; }

  // While the library works on a document, the host's functions may run. They cannot close it or start other work on
  // it: that gives 3601.
  class WorkScope {
   public:
    explicit WorkScope(GLCDocument& document) : document_(document) {
      document.CheckIdle();
      document.isAtWork_ = true;
    }
    WorkScope(const WorkScope&) = delete;
    WorkScope& operator=(const WorkScope&) = delete;
    ~WorkScope() { document_.isAtWork_ = false; }

   private:
    GLCDocument& document_;
  };
  void CheckIdle() const;
  // The same for reading, which may also be done while work is under way.
  class ReadScope {
   public:
    explicit ReadScope(GLCDocument& document)
        : document_(document), wasAtWork_(std::exchange(document.isAtWork_, true)) {}
    ReadScope(const ReadScope&) = delete;
    ReadScope& operator=(const ReadScope&) = delete;
    ~ReadScope() { document_.isAtWork_ = wasAtWork_; }

   private:
    GLCDocument& document_;
    const bool wasAtWork_;
  };

 protected:
  void SetPath(const GPathName& path) {
    path_ = path;
    identity_ = GFileIdentity::OfPath(path);
  }
  virtual void Load() {}
  virtual void Unload() {}

 private:
  GPathName path_;
  GFileIdentity identity_;
  std::int32_t openCount_ = 0;
  bool isAtWork_ = false;
};
