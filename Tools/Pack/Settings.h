// What package.yaml says of a file beyond its contents. Whoever reads the file asks for the settings that it knows; any
// other one is a slip of the pen and an error.
#pragma once

#include <yaml-cpp/yaml.h>

#include <map>
#include <set>
#include <stdexcept>
#include <string>

// The words that may stand somewhere, and what they mean.
template <class T>
using Words = std::map<std::string, T>;

template <class T>
T FindWord(const Words<T>& words, const std::string& kind, const std::string& word) {
    auto found = words.find(word);
    if (found == words.end()) throw std::runtime_error("no such " + kind + ": " + word);
    return found->second;
}

class Settings {
public:
    explicit Settings(const YAML::Node& settings) : m_xSettings(settings) {}

    template <class T>
    T Get(const std::string& name, const T& otherwise) {
        m_asKnown.insert(name);
        return m_xSettings && m_xSettings[name] ? m_xSettings[name].template as<T>() : otherwise;
    }

    template <class T>
    T Choose(const std::string& name, const Words<T>& words, const std::string& otherwise) {
        return FindWord(words, name, Get(name, otherwise));
    }

    void CheckAllKnown() const {
        if (!m_xSettings) return;
        for (const auto& setting : m_xSettings) {
            auto name = setting.first.as<std::string>();
            if (!m_asKnown.contains(name)) throw std::runtime_error("no such setting: " + name);
        }
    }

private:
    const YAML::Node m_xSettings;
    std::set<std::string> m_asKnown;
};
