#include "tests/program/gtk/RunningProgram.h"
#include "tests/support/ServiceProcess.h"
#include "tests/support/TemporaryHome.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <filesystem>

// The program before a new user, with the service on this machine. Run with tests/support/with-display.

namespace {

/// From the click on Submit to the home page: five exchanges with two servers.
void submitToHomePage(benchmark::State& state) {
    ::setenv("BRINDLEMAR_RESOURCES", RESOURCES, 1);
    const std::filesystem::path screens = RESOURCES "/../tests/program/gtk/screens";
    for ([[maybe_unused]] auto pass : state) {
        const TemporaryHome home;
        const ServiceProcess service;
        const RunningProgram program(home, service.address());
        program.waitForScreen(screens / "modes.png");
        program.click(320, 570);
        program.waitForScreen(screens / "login.png");
        program.click(320, 470);
        program.type("nora@lindqvist.example");
        program.click(320, 570);
        program.type("lighthouse7");

        const auto start = std::chrono::steady_clock::now();
        program.click(480, 710);
        if (!program.waitForScreen(screens / "home.png"))
            state.SkipWithError("The home page never came.");
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}
BENCHMARK(submitToHomePage)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

} // namespace
