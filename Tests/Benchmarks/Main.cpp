// Runs the benchmarks and prints each figure beside the one of the last run.
#include <benchmark/benchmark.h>

#include <cstdio>
#include <fstream>
#include <map>
#include <string>

// Figures pass from one run to the next through this file, as lines of a name and nanoseconds.
// Reporter reads it when it is made and writes it when main ends, so a run that is cut short
// leaves the old figures in place.
constexpr char LastFigures[] = "build/benchmarks.txt";

class Reporter : public benchmark::BenchmarkReporter {
public:
    Reporter() {
        std::ifstream file(LastFigures);
        std::string name;
        double nanoseconds;
        while (file >> name >> nanoseconds) m_afLast[name] = nanoseconds;
        // Benchmarks that a filter leaves out thus keep their old figures.
        m_afNow = m_afLast;
    }
    ~Reporter() override {
        std::ofstream file(LastFigures);
        // Reading splits at white space, so the names must hold none.
        for (const auto& [name, nanoseconds] : m_afNow) file << name << ' ' << nanoseconds << '\n';
    }

    bool ReportContext(const Context&) override {
        std::printf("%-52s %14s %14s\n", "", "now", "last time");
        return true;
    }
    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            std::string name = run.benchmark_name();
            // The time comes in the unit of the benchmark, and the multiplier is how many of these
            // make a second: 2.5 ms becomes 2.5 * 1e9 / 1000 = 2,500,000 ns.
            double nanoseconds = run.GetAdjustedRealTime() * 1e9 / benchmark::GetTimeUnitMultiplier(run.time_unit);
            std::printf("%-52s %14s %14s\n", name.c_str(), Format(nanoseconds).c_str(),
                        m_afLast.contains(name) ? Format(m_afLast[name]).c_str() : "-");
            m_afNow[name] = nanoseconds;
        }
    }

private:
    static std::string Format(double nanoseconds) {
        const char* unit = "ns";
        for (const char* larger : {"us", "ms", "s"}) {
            // 2,500,000 becomes 2,500 us and then 2.5 ms. Seconds are the largest unit, however
            // long it took.
            if (nanoseconds < 1000) break;
            nanoseconds /= 1000;
            unit = larger;
        }
        char text[32];
        std::snprintf(text, sizeof text, "%.3g %s", nanoseconds, unit);
        return text;
    }

    std::map<std::string, double> m_afLast, m_afNow;  // nanoseconds
};

int main(int count, char** arguments) {
    benchmark::Initialize(&count, arguments);
    Reporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
}
