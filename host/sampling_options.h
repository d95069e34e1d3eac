#pragma once
// The options that the verbs which read and write have in common.

#include "host/numbers.h"

#include <utility>

struct tSamplingOptions {
    explicit tSamplingOptions(tWords& words) {
        if (const auto word = words.takeOption("--rate")) rate = toNumber(*word);
        if (const auto word = words.takeOption("--samples")) samples = toInteger(*word);
        if (const auto word = words.takeOption("--limits")) {
            const auto [lowest, highest] = split(*word, ',', "LOWEST,HIGHEST");
            limits = {toNumber(lowest), toNumber(highest)};
        }
        asCSV = words.takeFlag("--csv");
    }

    std::optional<double> rate; // scans or updates a second; without one each happens on demand
    std::optional<u32> samples;
    std::optional<std::pair<double, double>> limits;
    bool asCSV = false;
};
