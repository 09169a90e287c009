// A configuration or ticket: an XML file in two halves. "factory" says which features there are, and which
// options they can have; "current" says what they are set to. Below each half lie the sections "printing" and
// "physical", and features inside features.
//
//   <configuration>
//     <factory><printing><feature><name>MediaType</name><option>PLAIN</option></feature></printing></factory>
//     <current><printing><feature Lock="True"><name>MediaType</name><value>PLAIN</value></feature></printing>
//     </current>
//   </configuration>
#pragma once

#include <pugixml.hpp>
#include <string>
#include <string_view>
#include <vector>

class Configuration {
public:
    /// False for a file that can't be read or holds something else.
    bool load(const std::u16string& path);
    bool save(const std::u16string& path) const;
    /// Takes what is set from another document; what is known of the features stays.
    void takeSettings(const Configuration& other);
    /// Keeps what is set alone, as a ticket has it.
    void dropFactory();
    /// Nothing is set in the context any more.
    void clearContext();

    // The context, a place in both halves: "Printing/MediaType", or "factory/..." and "current/...". False
    // for one that neither half has.
    bool setContext(std::string_view path);
    bool enterFeature(std::string_view feature);

    // In the context, or below one of its features
    std::vector<std::string> features(std::string_view feature) const;
    std::vector<std::string> options(std::string_view path) const;
    const char* value(std::string_view feature) const;  // null for one that isn't set
    const char* attribute(std::string_view feature, const char* name) const;
    /// False for an option that the feature can't have.
    bool set(std::string_view feature, std::string_view option);

    // Elements by their place: "factory/printing/feature[3]/option[5]"
    std::string flatContext() const;
    bool addElement(std::string_view flatPath, const std::string& element);
    bool removeElement(std::string_view flatPath);

private:
    using Path = std::vector<std::string>;  // the section, then features inside each other

    pugi::xml_node find(const char* half, const Path& path) const;
    pugi::xml_node make(const char* half, const Path& path);
    pugi::xml_node elementAt(std::string_view flatPath) const;
    Path below(std::string_view feature) const;

    pugi::xml_document document;
    Path context;
};
