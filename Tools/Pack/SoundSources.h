// Sounds as people make them, read for the packer.
#pragma once

#include <filesystem>

#include "Tools/Pack/Settings.h"

// NAME.wav, with the settings format (adpcm, pcm16, pcm8), flags (a list: loop, restart, single, group restart, group
// single, dry) and group.
std::vector<uint8_t> ReadSampleSource(const std::filesystem::path& path, Settings& settings);

// NAME.stream.wav, with the settings loop, tracks, markers (seconds) and loudness (1: as it was recorded).
std::vector<uint8_t> ReadStreamSource(const std::filesystem::path& path, Settings& settings);

// NAME.bank.yaml: sounds by name.
//   steps:                       all samples at once
//     samples:
//       step.wav: {volume: 200, pitch: -2, pan: 0, vary volume: 20, vary pitch: +1.5, pitch curve: [[0, 0], [1, -3]],
//                  volume wave: {shape: sine, rate: 4, depth: 0.1, delay: 100}, maybe: [volume wave]}
//     exclusive: restart sound   or single sound, single group, restart group
//     priority: 3
//     dry: true
//   park:                        a sequence
//     groups:
//       - {start: 0.5, volume: 255, layers: [{delay: [0, 2], entries: [{time: 0, sounds: [bird, steps], silent: 1}]}]}
// Times are seconds, pitches semitones. A variation with a sign goes in that direction only.
std::vector<uint8_t> ReadSoundBankSource(const std::filesystem::path& path, Settings& settings);

// NAME.lips.yaml: either {speech: FILE.wav}, or {seconds: 2.5, amplitude: 128} for a movement that is made up; scale is
// the opening that counts as fully open, and feeling: happy what the face shows meanwhile.
std::vector<uint8_t> ReadLipSyncSource(const std::filesystem::path& path, Settings& settings);
