// pack_cabinet CABINET NAME=FILE...: a cabinet that holds the files by those names.
#include "shell/packing/cabinet_writer.h"

#include <fstream>
#include <iostream>
#include <iterator>

using platform::packing::Member;

static Member memberOf(const std::string& given) {
    const std::size_t sign = std::min(given.find('='), given.size() - 1);
    std::ifstream in(given.substr(sign + 1), std::ios::binary);
    if (!in) throw std::runtime_error("'" + given + "' can't be read");
    return {given.substr(0, sign), {std::istreambuf_iterator<char>(in), {}}};
}

int main(int count, char** arguments) try {
    if (count < 3) throw std::runtime_error("use: pack_cabinet CABINET NAME=FILE...");
    std::vector<Member> members;
    for (int i = 2; i < count; ++i) members.push_back(memberOf(arguments[i]));
    std::ofstream out(arguments[1], std::ios::binary);
    out << platform::packing::cabinet(members, true);
    out.close();
    if (!out) throw std::runtime_error(std::string(arguments[1]) + " can't be written");
    return 0;
} catch (const std::exception& error) {
    std::cerr << "pack_cabinet: " << error.what() << '\n';
    return 1;
}
