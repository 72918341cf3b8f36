#include <benchmark/benchmark.h>

#include <cstdio>
#include <fstream>

int main(int argumentCount, char** arguments) {
    benchmark::Initialize(&argumentCount, arguments);
    if (benchmark::ReportUnrecognizedArguments(argumentCount, arguments)) return 1;

    // The measured code logs to standard output. Discard that, and print only the results.
    std::ofstream results("/dev/stdout", std::ios::app);
    if (!std::freopen("/dev/null", "w", stdout)) return 1;
    benchmark::ConsoleReporter reporter(benchmark::ConsoleReporter::OO_Tabular);
    reporter.SetOutputStream(&results);

    const size_t benchmarkCount = benchmark::RunSpecifiedBenchmarks(&reporter);
    return benchmarkCount > 0 ? 0 : 1;
}
