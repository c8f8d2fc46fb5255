// Text is UTF-8 everywhere inside the program. It is decoded once, when it arrives, and encoded
// when it is written to a file that other programs expect in code page 936.
#pragma once

#include <string>
#include <string_view>

// By the charset of the header, else of the page's <meta>, else by what the bytes are. A byte order
// mark counts first.
std::string PageBytesToText(std::string_view bytes, std::string_view content_type = {});

// GB18030: the same bytes as code page 936 for all that it can hold, and nothing is lost.
std::string Utf8BytesToGbk(std::string_view text);
std::string GbkToUtf8(std::string_view bytes);
// A text file of this program or of the user: code page 936, or UTF-8 from another editor.
std::string FileBytesToText(std::string_view bytes);
// The same file with more text behind what it has.
std::string WithMore(const std::string& bytes, std::string_view text);

bool IsUtf8(std::string_view bytes);

void AppendUtf8(std::string& text, unsigned code);  // ? for what is no character

// How many bytes a text takes in code page 936. Users know their limits as 6 汉字 = 12.
size_t GbkLength(std::string_view text);
// The beginning of a text that fits, cut between characters.
std::string CutToGbkLength(std::string_view text, size_t length);
std::string CutToBytes(std::string_view text, size_t bytes);
