#pragma once

// The private halves of the keys that the test and regression-test networks trust, as hex. Tests sign with them.
// Everybody knows them: they protect nothing.
inline constexpr const char* kTestAlertSecret = "f86dc346cb37f4092d61145a8d8096e8048274c19ad5cae9a6e1c869353d1da8";
inline constexpr const char* kTestSporkSecret = "b5860c7589568be3d55bcefde41f98c4e423c72e8c47cb30d7c81f25cd052d51";
