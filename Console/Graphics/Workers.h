// One thread for each core, for work that falls into pieces.
#pragma once

#include <functional>

namespace Console {

// Calls the function for each number below the count, on all cores at once, and returns when all are done.
void RunOnAllCores(int count, const std::function<void(int)>& work);

// For tests and measurements. Whatever the number, pictures are the same.
constexpr int AllCores = 999;
void LimitCores(int count);

}  // namespace Console
