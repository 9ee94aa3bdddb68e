/*
 * Evaluates script operators with Duktape. For each evaluation a Script makes its own engine, runs
 * the source in it, calls the named function and turns the result into a GvValue. The function
 * asks for its arguments through callbacks, which may evaluate further operators meanwhile.
 * Failures of those cross the engine as thrown text or as a kept exception, and Protected turns
 * them back into C++ exceptions once the engine has returned.
 */
#include "VariablesCoreLayer/engine/GvEnvironmentJavascript.h"

#include <duktape.h>

#include <cmath>
#include <cstddef>
#include <cstdlib>
#include <exception>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/graph/GvOperator.h"
#include "VariablesCoreLayer/values/GvVariableTypes.h"

// The engine throws by longjmp: no function that it calls, or that calls it unprotected, may hold an object with a
// destructor meanwhile. What they need lives in the Script.

namespace {

// In bytes, 67108864 for each engine; the headers in front of the blocks are not counted.
constexpr std::size_t kScriptMemory = 64 << 20;
constexpr std::u16string_view kBridgePrefix = u"GvException: ";

// The engine codes each half of a surrogate pair by itself.
std::string ToEngineText(std::u16string_view text) {
  // U+1F600 is D83D DE00 in UTF-16 and becomes the six bytes ED A0 BD ED B8 80, where UTF-8 has
  // four.
  std::string bytes;
  for (const char16_t unit : text) {
    if (unit < 0x80) {
      bytes += static_cast<char>(unit);
      continue;
    }
    if (unit < 0x800) {
      bytes += static_cast<char>(0xC0 | unit >> 6);
    } else {
      bytes += static_cast<char>(0xE0 | unit >> 12);
      bytes += static_cast<char>(0x80 | (unit >> 6 & 0x3F));
    }
    bytes += static_cast<char>(0x80 | (unit & 0x3F));
  }
  return bytes;
}

std::u16string FromEngineText(std::string_view bytes) {
  std::u16string text;
  for (std::size_t at = 0; at < bytes.size();) {
    const auto first = static_cast<unsigned char>(bytes[at++]);
    // The first byte tells how many follow. A sequence cut off by the end of the text gives a
    // character from the bytes there are.
    int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
    char32_t point = more ? first & (0x3F >> more) : first;
    for (; more > 0 && at < bytes.size(); --more) point = point << 6 | (bytes[at++] & 0x3F);
    if (point > 0xFFFF) {
      // Makes a surrogate pair; 0xD7C0 is 0xD800 less the 0x40 that 0x10000 leaves after the
      // shift. For 0x1F600 the halves are 0xD7C0 + 0x7D = 0xD83D and 0xDC00 + 0x200 = 0xDE00.
      text += static_cast<char16_t>(0xD7C0 + (point >> 10));
      point = 0xDC00 | (point & 0x3FF);
    }
    text += static_cast<char16_t>(point);
  }
  return text;
}

class Script : GNonCopyable {
 public:
  Script(const GString& function, const GString& source, GvArguments& arguments)
      : function_(function.ToUTF8()),
        source_(source.ToUTF8()),
        arguments_(arguments),
        engine_(duk_create_heap(Allocate, Reallocate, Free, this, nullptr)) {
    if (!engine_) throw GMemoryException();
  }
  ~Script() { duk_destroy_heap(engine_); }

  duk_context* GetEngine() const { return engine_; }
  void Load() { Protected(RunSource); }
  // Reads the result that Protected left on top of the stack. Null and undefined give an empty
  // value, and whatever is no boolean or number is taken as text.
  GvValue Call() {
    Protected(CallFunction);
    if (duk_is_boolean(engine_, -1)) return GvValue(duk_get_boolean(engine_, -1) != 0);
    if (duk_is_number(engine_, -1)) return GvVariableTypes::NumberToVariant(duk_get_number(engine_, -1));
    return duk_is_null_or_undefined(engine_, -1) ? GvValue() : GvValue(GetTopText());
  }

 private:
  // Stands in front of each block, since the engine does not tell the old size when it resizes or
  // frees. The alignment also holds for the memory behind it.
  struct alignas(std::max_align_t) Block {
    std::size_t size;
  };

  // Does the work of all three memory functions. With 100 bytes in use, growing a block from 40 to
  // 70 gives others = 60 and used = 130.
  static void* Reallocate(void* self, void* old, duk_size_t size) {
    std::size_t& used = static_cast<Script*>(self)->used_;
    Block* block = old ? static_cast<Block*>(old) - 1 : nullptr;
    const std::size_t others = used - (block ? block->size : 0);
    if (size == 0) {
      std::free(block);
      used = others;
      return nullptr;
    }
    // Subtracting from the limit cannot wrap, as others never exceeds it, while adding to size
    // could. On failure the old block and the count stay as they were, which the engine relies on.
    if (size > kScriptMemory - others || !(block = static_cast<Block*>(std::realloc(block, sizeof(Block) + size))))
      return nullptr;
    block->size = size;
    used = others + size;
    return block + 1;
  }
  static void* Allocate(void* self, duk_size_t size) { return Reallocate(self, nullptr, size); }
  static void Free(void* self, void* block) { Reallocate(self, block, 0); }

  // The engine's callbacks are plain functions; they find their Script in the user data that the
  // constructor gave to the heap.
  static Script& Of(duk_context* engine) {
    duk_memory_functions functions;
    duk_get_memory_functions(engine, &functions);
    return *static_cast<Script*>(functions.udata);
  }

  static duk_ret_t RunSource(duk_context* engine, void*) {
    duk_push_global_object(engine);
    // Has to come before the source runs, so that the source does not find the engine's own global
    // object.
    duk_del_prop_string(engine, -1, "Duktape");
    duk_eval_string(engine, Of(engine).source_.c_str());
    return 0;
  }

  static duk_ret_t CallFunction(duk_context* engine, void*) {
    duk_get_global_string(engine, Of(engine).function_.c_str());
    // Returning no result makes duk_safe_call supply undefined, which Call turns into an empty
    // value.
    if (!duk_is_callable(engine, -1)) return 0;
    duk_push_object(engine);
    duk_push_c_function(engine, Count, 0);
    duk_put_prop_string(engine, -2, "count");
    duk_push_c_function(engine, At, 1);
    duk_put_prop_string(engine, -2, "at");
    duk_call(engine, 1);
    return 1;
  }

  static duk_ret_t Count(duk_context* engine) {
    duk_push_int(engine, Of(engine).arguments_.Count());
    return 1;
  }

  static duk_ret_t At(duk_context* engine) {
    Script& script = Of(engine);
    const bool isGood = script.Fetch(duk_to_int(engine, 0));
    if (!isGood || script.value_.IsText()) {
      duk_push_lstring(engine, script.text_.data(), script.text_.size());
      // Does not return but jumps out, so the text to throw lies in the Script and this function
      // has no object to destroy.
      if (!isGood) return duk_throw(engine);
    } else if (script.value_.IsNumber()) {
      duk_push_number(engine, script.value_.ToDouble());
    } else if (script.value_.IsNull()) {
      duk_push_undefined(engine);
    } else {
      duk_push_boolean(engine, script.value_.ToBool());
    }
    return 1;
  }

  // False with the text to throw.
  bool Fetch(std::int32_t index) noexcept {
    try {
      try {
        value_ = arguments_.At(index);
        text_ = ToEngineText(value_.ToText());
        return true;
      } catch (const GvException& exception) {
        GString form;
        exception.GetMessage().Serialize(form);
        text_ = ToEngineText(std::u16string(kBridgePrefix) + GvValue(form).ToText());
      }
    } catch (...) {
      foreign_ = std::current_exception();
      text_.clear();
    }
    return false;
  }

  std::u16string GetTopText() const {
    duk_size_t length = 0;
    const char* bytes = duk_safe_to_lstring(engine_, -1, &length);
    return FromEngineText({bytes, length});
  }

  void Protected(duk_safe_call_function step) {
    const bool isGood = duk_safe_call(engine_, step, nullptr, 0, 1) == DUK_EXEC_SUCCESS;
    // Comes before the test for success, because a script may have caught the empty text and gone
    // on to return normally.
    if (foreign_) std::rethrow_exception(foreign_);
    if (isGood) return;
    const std::u16string text = GetTopText();
    GLngMessage message;
    // The prefix must be at the very start. A script that wraps the text in an Error of its own
    // gives "Error: GvException: ...", which is reported as a script error.
    if (text.starts_with(kBridgePrefix) &&
        GLngMessage::Deserialize(GvValue(text.substr(kBridgePrefix.size())).ToString(), message)) {
      throw GvException(message);
    }
    throw GvException(GvText::kScriptError, GvValue(text).ToString());
  }

  const std::string function_, source_;
  GvArguments& arguments_;
  std::size_t used_ = 0;
  GvValue value_;
  std::string text_;
  std::exception_ptr foreign_;  // a cancel, or no memory: no script can catch it
  // Stays the last member: creating the heap already calls Allocate, which needs used_ to be
  // initialized.
  duk_context* engine_;
};

}  // namespace

GvValue GvEnvironmentJavascript::Evaluate(const GString& function, const GString& source, GvArguments& arguments) {
  Script script(function, source, arguments);
  GSignal<Announcement>::For(kEngineCreated).Emit({&function, script.GetEngine()});
  script.Load();
  GSignal<Announcement>::For(kFunctionReady).Emit({&function, script.GetEngine()});
  return script.Call();
}
