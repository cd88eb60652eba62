// For tests: a game of its own, with one empty scene, played at the fixed step. An error that is logged fails the test
// unless it was taken with TakeErrors.
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "engine/Application.h"
#include "engine/Clock.h"
#include "engine/GameObject.h"
#include "engine/Log.h"
#include "engine/Routine.h"
#include "engine/SceneManager.h"

namespace Pendra::Engine {

class TestScene {
public:
    TestScene() {
        Application::Reset();
        readerBefore = SetLogReader([this](LogLevel level, std::string_view line) {
            if (level == LogLevel::Error) {
                errors.emplace_back(line);
            }
        });
        Clock::SetNow(DateTime({.year = 2024, .month = 6, .day = 15, .hour = 12}, DateTimeKind::Utc));
        SceneManager::SetActiveScene(SceneManager::Create("Test"));
    }
    ~TestScene() {
        Application::Reset();
        SetLogReader(readerBefore);
        for (const std::string& error : errors) {
            ADD_FAILURE() << "Logged: " << error;
        }
    }
    TestScene(const TestScene&) = delete;

    // A component on an object of its own, named after the class.
    template <class T>
    T& Add() {
        return GameObject::Create(std::string(TypeOf<T>().name)).template AddComponent<T>();
    }
    template <class T>
    T& Add(GameObject& object) {
        return object.AddComponent<T>();
    }
    GameObject& AddObject(std::string name = "Object", Transform* parent = nullptr) {
        return GameObject::Create(std::move(name), parent);
    }

    void PlayFrame(float seconds = 1.0f / 60) { Application::PlayFrame(seconds); }
    void PlayFrames(int count) {
        for (int i = 0; i < count; ++i) {
            PlayFrame();
        }
    }
    void PlaySeconds(double seconds) { PlayFrames(static_cast<int>(std::lround(seconds * 60))); }

    // The errors logged since the last call.
    std::vector<std::string> TakeErrors() { return std::exchange(errors, {}); }

private:
    std::vector<std::string> errors;
    LogReader readerBefore;
};

}  // namespace Pendra::Engine
