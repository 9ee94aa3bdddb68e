#pragma once

#include <benchmark/benchmark.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <sstream>
#include <string>

// What work costs in a process of its own.
struct Cost {
  double seconds;  // of the processor
  double megabytes;
  bool succeeded;
};

template <class F>
Cost Measure(F&& work) {
  const pid_t child = fork();
  if (child == 0) _exit(work());
  int status = -1;
  rusage used{};
  wait4(child, &status, 0, &used);
  const auto toSeconds = [](const timeval& time) { return time.tv_sec + time.tv_usec / 1e6; };
  return {toSeconds(used.ru_utime) + toSeconds(used.ru_stime), used.ru_maxrss / 1024.0, status == 0};
}

inline Cost Run(const std::string& command) {
  return Measure([&] { return std::system((command + " >/dev/null").c_str()) != 0; });
}

// One for each file that the environment variable LUMARIN_BENCHMARK_FILES names, with blanks between them.
template <class Compare>
bool RegisterForFiles(const std::string& name, Compare compare) {
  const char* const files = std::getenv("LUMARIN_BENCHMARK_FILES");
  std::istringstream names(files ? files : "");
  for (std::string file; names >> file;) {
    benchmark::RegisterBenchmark((name + '/' + file.substr(file.rfind('/') + 1)).c_str(), compare, file)
        ->UseManualTime()
        ->Iterations(3)
        ->Unit(benchmark::kMillisecond);
  }
  return true;
}
