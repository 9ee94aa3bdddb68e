// Loading all the libraries that this one uses takes longer than a short job does, and most jobs need few of them. So
// each of their functions has a stand-in here that loads its library at the first call and jumps straight to the
// function from then on. The linker drops the stand-ins that nobody calls; a library of which a variable is used stays
// an ordinary dependency.

#include <dlfcn.h>

#include <atomic>
#include <cstring>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "LibraryCommon/GLCException.h"

// The name of the library and that of the function follow it, each with its zero.
struct GVLLateFunction {
  std::atomic<void*> target;
};

extern "C" [[gnu::used]] void* GVLBindFunction(GVLLateFunction* function) {
  const char* const library = reinterpret_cast<const char*>(function + 1);
  void* const handle = dlopen(library, RTLD_LAZY);  // never closed
  void* const target = handle ? dlsym(handle, library + std::strlen(library) + 1) : nullptr;
  if (!target) {
    const GPathName name(library);
    const GExceptionLocation location(name);
    throw GLCException(8002);
  }
  function->target.store(target);
  return target;
}

// x86-64. A stand-in leaves its GVLLateFunction in r11; the first call keeps all registers that can hold arguments.
asm(R"(
  .pushsection .text
  .type late_first_call, @function
late_first_call:
  .cfi_startproc
  .irp register, rdi, rsi, rdx, rcx, r8, r9, rax
  push %\register
  .cfi_adjust_cfa_offset 8
  .endr
  sub $128, %rsp
  .cfi_adjust_cfa_offset 128
  .irp i, 0, 1, 2, 3, 4, 5, 6, 7
  movups %xmm\i, 16 * \i(%rsp)
  .endr
  mov %r11, %rdi
  call GVLBindFunction
  mov %rax, %r11
  .irp i, 0, 1, 2, 3, 4, 5, 6, 7
  movups 16 * \i(%rsp), %xmm\i
  .endr
  add $128, %rsp
  .cfi_adjust_cfa_offset -128
  .irp register, rax, r9, r8, rcx, rdx, rsi, rdi
  pop %\register
  .cfi_adjust_cfa_offset -8
  .endr
  jmp *%r11
  .cfi_endproc
  .popsection

  .macro late_function name, library
  .ifndef \name
  .pushsection .data.late.\name, "aw", @progbits
  .balign 8
1:
  .quad late_first_call
  .asciz "\library"
  .asciz "\name"
  .section .text.late.\name, "ax", @progbits
  .weak \name
  .hidden \name
  .type \name, @function
\name:
  lea 1b(%rip), %r11
  jmp *(%r11)
  .popsection
  .endif
  .endm
)"
#include <LateFunctions.inc>  // made by tools/list-functions
);
