// rewrite-contents IN OUT: saves a PDF file with every content written anew, for tools/check-round-trip. It prints the
// failures, then the counts.

#include "tests/PDFObjectLayer/shared/RewriteContents.h"

#include <iostream>

#include "PDFObjectLayer/GOModule.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"

int main(int count, char** arguments) {
  if (count != 3 || !GOModule::Initialize()) return 2;
  InstallLibraryFonts();
  int status = 0;
  try {
    GODocument document{GPathName(arguments[1])};
    ContentRewriter rewriter;
    rewriter.Rewrite(document);
    document.GetGADocRef().Save(GADocSaveParams(0, GPathName(arguments[2])));
    for (const std::string& failure : rewriter.failures.texts) std::cout << failure << '\n';
    std::cout << rewriter.pages << " pages, " << rewriter.rewritten << " rewritten, "
              << rewriter.refused + rewriter.failures.texts.size() << " refused\n";
  } catch (const GException& exception) {
    std::cerr << exception.GetText().ToUTF8() << '\n';
    status = 1;
  }
  GOModule::Terminate();
  return status;
}
