/*
 * Rethrows the exception being handled to sort it by type, so call it only inside a catch block:
 * with nothing to rethrow, `throw;` ends the program through std::terminate.
 */
#include "VeltracePDFCoreLayer/manager/GvwDamage.h"

#include "VeltracePDFCoreLayer/format/Exception.h"
#include "pdf-core/objects/GAExceptions.h"

bool GvwIsDamageInHand() {
  try {
    throw;
  } catch (const GAException& exception) {
    return exception.GetCode() != GACode::kCannotOpen;
  } catch (const VT2::Exception&) {
    return true;
  } catch (const GException& exception) {
    const std::int32_t code = exception.GetCode();
    return code >= GErrorCode::kInvalidData && code <= GErrorCode::kTIFF && code != GErrorCode::kReadFailed;
  } catch (...) {
    return false;
  }
}
