#include <benchmark/benchmark.h>

#include <cstdio>
#include <fstream>

// Only the figures are printed, not what the measured parts log.
int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;
    std::ofstream figures("/dev/stdout", std::ios::app);
    if (!std::freopen("/dev/null", "w", stdout)) return 1;
    benchmark::ConsoleReporter reporter(benchmark::ConsoleReporter::OO_Tabular);
    reporter.SetOutputStream(&figures);
    return benchmark::RunSpecifiedBenchmarks(&reporter) == 0;
}
