// Effects for the test world, made of its crate: a metre of red on its place.
#pragma once

#include <cstdint>
#include <string>

namespace plat::test {
class Sandbox;
}

// For WorldExtras::entitySections: the effects 1 to 9. Each has the file "fxN.eff" but 9, which shares that of 1.
std::string EffectSection();

// "fxN.ses": the parameter `glow`, of that blend type, is half grey and lasts a second at the rate 30.
void WriteGlowScript(const plat::test::Sandbox& sandbox, int32_t id, const std::string& type, const std::string& main);
// With its script, which drives the crate by these statements.
void WriteFreeEffect(const plat::test::Sandbox& sandbox, int32_t id, const std::string& statements,
                     const std::string& type = "additive");
