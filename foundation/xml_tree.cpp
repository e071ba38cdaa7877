/*
 * Reads XML into a flat tree and prints such a tree as text. A builder turns the parser's calls
 * into nodes, attributes and texts that refer to each other by number, and a printer walks them to
 * write the text out. A reading empties the tree and runs a builder over it; when the parser
 * refuses the text, a UTF-8 conversion may get a second run. That run needs a fresh builder,
 * because the first one's tables point into texts that are gone. At the end the number of parsed
 * nodes is noted, by which printing tells them from elements added later.
 */
#include "foundation/xml_tree.h"

#include <expat.h>
#include <sys/stat.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <memory>
#include <unordered_map>

#include "foundation/files.h"
#include "platform/system/text_encoding.h"

namespace {

// The parser keeps a copy of the piece that it reads, so small ones take little memory.
constexpr std::size_t kPiece = std::size_t{1} << 22;
// XML_GetBuffer takes the length as an int, which still holds 2^29. Doubling from kPiece gets here
// in seven steps.
constexpr std::size_t kLargestPiece = std::size_t{1} << 29;
// From this length on a text has a block of its own.
constexpr std::size_t kLongText = std::size_t{1} << 16;

// A text in an encoding that the parser doesn't know, or in another one than it declares: files
// from before the program wrote UTF-8 hold single bytes whatever they say.
std::string ToUtf8(std::string_view text, const std::string& encoding) {
    if (encoding.empty()) return TextToUtf8(text);
    const std::optional<std::string> converted = TextFromEncoding(text, encoding);
    // A declared name can be wrong. Single bytes that claim to be UTF-16, say, would be paired
    // into other characters and "<?xml" would vanish, so a result without it is dropped and the
    // encoding is worked out from the bytes.
    const bool sound = converted && converted->find("<?xml") != std::string::npos;
    return sound ? *converted : TextToUtf8(text);
}

// A reference like "&#x80;" stands for the byte that the old code page has there. The parser gives
// the control character of that number, in UTF-8 0xC2 and a byte below 0xA0.
bool IsOldByte(const char* text) {
    // The second byte is read only behind 0xC2, which in the parser's UTF-8 always has another
    // byte after it.
    return text[0] == '\xC2' && static_cast<unsigned char>(text[1]) < 0xA0;
}

}  // namespace

// Fills a tree from the parser's calls.
class XmlTreeBuilder {
public:
    XmlTreeBuilder(CRV_XmlTree& tree, CRV_XmlTree::Content content)
        : tree_(tree), content_(content) {}

    // Hands the text out from front to back; when nothing is left the copied length is 0, which
    // ends the loop in the private Run.
    bool Run(std::string_view text, const char* encoding) {
        return Run(encoding, text.size(), [&](void* piece, std::size_t room) {
            const std::size_t length = text.copy(static_cast<char*>(piece), room);
            text.remove_prefix(length);
            return length;
        });
    }

    bool Run(std::FILE* file, std::size_t length) {
        return Run(nullptr, length,
                   [&](void* piece, std::size_t room) { return std::fread(piece, 1, room, file); });
    }

    // As the text declares it; empty when it doesn't.
    [[nodiscard]] const std::string& Encoding() const { return encoding_; }

private:
    // `read` fills a piece as far as there is text left, and gives its length.
    template <class Read>
    bool Run(const char* encoding, std::size_t whole_length, Read&& read) {
        // Freed on every way out. The handlers use `parser_` only while this function runs.
        const std::unique_ptr<XML_ParserStruct, decltype(&XML_ParserFree)> parser(
            XML_ParserCreate(encoding), XML_ParserFree);
        parser_ = parser.get();
        if (parser_ == nullptr) return false;
        XML_SetUserData(parser_, this);
        XML_SetElementHandler(parser_, OnStart, OnEnd);
        XML_SetXmlDeclHandler(parser_, OnDeclaration);
        // Without this handler `pending_` stays empty, so FlushText adds no nodes and the tree
        // holds elements only.
        if (content_ != CRV_XmlTree::Content::Elements) {
            XML_SetCharacterDataHandler(parser_, OnText);
        }
        // With room to spare the end shows at once.
        std::size_t room = std::min(whole_length + 1, kPiece);
        for (;;) {
            // The text is read straight into the parser's own buffer, which spares a copy.
            void* const piece = XML_GetBuffer(parser_, static_cast<int>(room));
            if (piece == nullptr) return false;
            const std::size_t length = read(piece, room);
            // A piece that isn't filled is the last. A text of 10 bytes gets room for 11 and is
            // done in one step; one of exactly 4 MiB fills its piece, and a second read of 0 bytes
            // ends it.
            const bool last = length < room;
            // Compared below: a piece that brought no node most likely lies inside one long value.
            // Larger pieces, 8 MiB, then 16 MiB and so on, mean fewer fresh starts on it.
            const std::size_t known = tree_.nodes_.size();
            if (XML_ParseBuffer(parser_, static_cast<int>(length), last) != XML_STATUS_OK)
                return false;
            if (last) return true;
            // The parser starts anew on a value that goes on in the next piece.
            if (tree_.nodes_.size() == known) room = std::min(room * 2, kLargestPiece);
        }
    }

    static void XMLCALL OnStart(void* builder, const XML_Char* name, const XML_Char** attributes) {
        static_cast<XmlTreeBuilder*>(builder)->Start(name, attributes);
    }
    // The last text must be stored before the element is taken off `open_`, since FlushText hangs
    // it under the innermost open one. When none is left open, the root is complete.
    static void XMLCALL OnEnd(void* builder, const XML_Char*) {
        auto* self = static_cast<XmlTreeBuilder*>(builder);
        self->FlushText();
        self->open_.pop_back();
        self->tree_.root_ends_ = self->open_.empty();
    }
    // The parser may deliver one stretch of text in several calls. They are gathered up to the
    // next tag, so that it becomes a single node.
    static void XMLCALL OnText(void* builder, const XML_Char* text, int length) {
        static_cast<XmlTreeBuilder*>(builder)->pending_.append(text,
                                                               static_cast<std::size_t>(length));
    }
    // The parser calls this before it gives up on an encoding that it doesn't know, so the name is
    // there for the second run. `standalone` is -1 when the declaration leaves it out, 0 for "no"
    // and 1 for "yes".
    static void XMLCALL OnDeclaration(void* builder, const XML_Char*, const XML_Char* encoding,
                                      int standalone) {
        auto* self = static_cast<XmlTreeBuilder*>(builder);
        if (encoding != nullptr) self->encoding_ = encoding;
        self->tree_.has_encoding_ = encoding != nullptr;
        self->tree_.standalone_ = standalone;
    }

    void Start(const XML_Char* name, const XML_Char** attributes) {
        // With 1000 elements open the next start tag stops the parser for good. XML_ParseBuffer
        // then reports an error, and Run fails.
        if (open_.size() >= CRV_XmlTree::kMaxDepth) {
            XML_StopParser(parser_, XML_FALSE);
            return;
        }
        // Text in front of this tag must become a node first, or it would end up behind the new
        // element.
        FlushText();
        CRV_XmlTree::Node node;
        node.name = NameOffset(name);
        // Only the first place and the count are kept, so the attributes of one element must be
        // added without a gap. The parser's list alternates names and values and ends with a null.
        node.first_attribute = static_cast<std::uint32_t>(tree_.attributes_.size());
        for (; *attributes != nullptr; attributes += 2) {
            tree_.attributes_.push_back({NameOffset(attributes[0]), ValueOffset(attributes[1])});
            ++node.attribute_count;
        }
        open_.push_back(tree_.AddNode(Parent(), node));
    }

    void FlushText() {
        if (pending_.empty()) return;
        CRV_XmlTree::Node node;
        node.first_attribute = tree_.AddText(pending_);
        tree_.AddNode(Parent(), node);
        pending_.clear();
    }

    [[nodiscard]] CRV_XmlTree::Element Parent() const {
        return open_.empty() ? CRV_XmlTree::kNone : open_.back();
    }

    // The same few names come again and again: each is kept once, as long as its place in the
    // table isn't taken by another.
    std::uint32_t NameOffset(const char* name) {
        std::uint32_t hash = 0;
        for (const char* c = name; *c != '\0'; ++c)
            hash = hash * 31 + static_cast<unsigned char>(*c);
        std::uint32_t& known = names_[hash % names_.size()];
        if (known == 0 || tree_.TextAt(known) != name) {
            known = tree_.AddText(name);
        }
        return known;
    }

    std::uint32_t ValueOffset(const char* value) {
        if (value[0] != '\0' && value[1] == '\0') return LetterOffset(value);
        const std::size_t length = std::strlen(value);
        const void* marked = std::memchr(value, '\xC2', length);
        if (marked == nullptr || content_ == CRV_XmlTree::Content::Everything) {
            return AddValue({value, length});
        }
        std::string mended;
        for (const char* c = value; *c != '\0'; ++c) {
            if (IsOldByte(c)) {
                AppendUtf8(mended, CodePage1252Character(static_cast<unsigned char>(*++c)));
            } else {
                mended += *c;
            }
        }
        return AddValue(mended);
    }

    // A long one, most often a picture, is kept once.
    std::uint32_t AddValue(std::string_view value) {
        if (value.size() < kLongText) return tree_.AddText(value);
        const auto known = long_values_.find(value);
        if (known != long_values_.end()) return known->second;
        const std::uint32_t place = tree_.AddText(value);
        // The key must view the tree's copy, since `value` is gone after the call. It stays valid
        // while `long_texts_` grows: strings of this length have their characters on the heap, and
        // moving a string leaves them where they are.
        long_values_.emplace(tree_.TextAt(place), place);
        return place;
    }

    // Values of a single letter are kept once.
    std::uint32_t LetterOffset(const char* value) {
        // Sharing does no harm, as SetAttribute points an attribute to a new text and never writes
        // into an old one.
        std::uint32_t& known = letters_[static_cast<unsigned char>(*value)];
        if (known == 0) known = tree_.AddText({value, 1});
        return known;
    }

    CRV_XmlTree& tree_;
    CRV_XmlTree::Content content_;
    std::array<std::uint32_t, 256> letters_{};
    XML_Parser parser_ = nullptr;
    // Elements begun but not ended, outermost first; the size is the current depth.
    std::vector<CRV_XmlTree::Element> open_;
    std::array<std::uint32_t, 1024> names_{};
    std::unordered_map<std::string_view, std::uint32_t> long_values_;
    std::string pending_;
    std::string encoding_;
};

// Writes a tree as text.
class XmlTreePrinter {
public:
    explicit XmlTreePrinter(const CRV_XmlTree& tree)
        : tree_(tree), has_text_(tree.nodes_.size(), false) {}

    // The marks must be complete before printing starts, because PrintElement chooses the layout
    // of an element before it gets to what lies below. An empty tree gives the declaration alone.
    std::string Print() {
        output_ = "<?xml version=\"1.0\"";
        // The tree holds UTF-8 whatever the text was read from, so this is the name to write even
        // if another was declared.
        if (tree_.has_encoding_) output_ += " encoding=\"UTF-8\"";
        if (tree_.standalone_ >= 0) {
            output_.append(" standalone=\"").append(tree_.standalone_ > 0 ? "yes\"" : "no\"");
        }
        output_ += "?>\n";
        if (tree_.Root() == CRV_XmlTree::kNone) return output_;
        MarkTexts(tree_.Root());
        PrintElement(tree_.Root(), 0, false);
        return output_ + "\n";
    }

private:
    using Element = CRV_XmlTree::Element;
    static constexpr int kIndentation = 3;

    [[nodiscard]] const CRV_XmlTree::Node& Node(Element element) const {
        return tree_.nodes_[element];
    }
    [[nodiscard]] bool IsText(Element element) const { return Node(element).name == 0; }
    [[nodiscard]] std::string_view Text(Element element) const {
        return tree_.TextAt(Node(element).first_attribute);
    }
    // White space with a line break only lays out the file.
    [[nodiscard]] bool IsLayout(Element element) const {
        // "\n   " is layout, but two blanks without a line break count as text and are kept.
        const std::string_view text = Text(element);
        return text.find_first_not_of(" \t\r\n") == std::string_view::npos &&
               text.find('\n') != std::string_view::npos;
    }

    // Visits every child even after a text is found, since each element below needs its own mark.
    bool MarkTexts(Element element) {
        bool found = false;
        for (Element child = Node(element).first_child; child != CRV_XmlTree::kNone;
             child = Node(child).next) {
            found |= IsText(child) ? !IsLayout(child) : MarkTexts(child);
        }
        has_text_[element] = found;
        return found;
    }

    // Looks at texts directly in the element only, while `has_text_` also covers those further
    // down. An element can thus have the mark and still not keep its space.
    [[nodiscard]] bool KeepsSpace(Element element) const {
        const std::uint32_t index = tree_.FindAttribute(element, "xml:space");
        if (index < tree_.AttributeCount(element) &&
            tree_.AttributeValue(element, index) == "preserve") {
            return true;
        }
        for (Element child = Node(element).first_child; child != CRV_XmlTree::kNone;
             child = Node(child).next) {
            if (IsText(child) && !IsLayout(child)) return true;
        }
        return false;
    }

    void PrintElement(Element element, int depth, bool keep_space) {
        const std::string_view name = tree_.Name(element);
        output_.append("<").append(name);
        for (std::uint32_t i = 0; i < tree_.AttributeCount(element); ++i) {
            output_.append(" ").append(tree_.AttributeName(element, i)).append("=\"");
            Escape(tree_.AttributeValue(element, i));
            output_ += '"';
        }
        keep_space = keep_space || KeepsSpace(element);
        // Where space is kept a piece of layout counts as content; elsewhere it is skipped, so an
        // element holding nothing but a line break is printed as "<a/>".
        const Element first = keep_space ? Node(element).first_child : tree_.FirstChild(element);
        if (first == CRV_XmlTree::kNone) {
            output_ += "/>";
            return;
        }
        output_ += '>';
        if (keep_space) {
            PrintAsIs(element, depth);
        } else if (has_text_[element]) {
            PrintWithOldBreaks(element, depth);
        } else {
            PrintOnLines(element, depth);
        }
        output_.append("</").append(name).append(">");
    }

    // Children inherit the kept space, so no line break is added anywhere below.
    void PrintAsIs(Element element, int depth) {
        for (Element child = Node(element).first_child; child != CRV_XmlTree::kNone;
             child = Node(child).next) {
            if (IsText(child)) {
                Escape(Text(child));
            } else {
                PrintElement(child, depth + 1, true);
            }
        }
    }

    // The root has depth 0, so its children get 3 blanks and theirs 6; the end tag lines up with
    // the start tag.
    void PrintOnLines(Element element, int depth) {
        for (Element child = tree_.FirstChild(element); child != CRV_XmlTree::kNone;
             child = tree_.NextSibling(child)) {
            BreakLine(depth + 1);
            PrintElement(child, depth + 1, false);
        }
        BreakLine(depth);
    }

    // Texts lie somewhere below, so a break that wasn't there could show as a blank.
    void PrintWithOldBreaks(Element element, int depth) {
        bool broken = false;
        for (Element child = Node(element).first_child; child != CRV_XmlTree::kNone;
             child = Node(child).next) {
            if (IsText(child)) {
                broken = true;
                continue;
            }
            if (broken || child >= tree_.parsed_count_) BreakLine(depth + 1);
            PrintElement(child, depth + 1, false);
            broken = child >= tree_.parsed_count_;
        }
        if (broken) BreakLine(depth);
    }

    void BreakLine(int depth) {
        output_ += '\n';
        output_.append(static_cast<std::size_t>(depth * kIndentation), ' ');
    }

    void Escape(std::string_view text) {
        for (const char c : text) {
            switch (c) {
                case '&':
                    output_ += "&amp;";
                    break;
                case '<':
                    output_ += "&lt;";
                    break;
                case '>':
                    output_ += "&gt;";
                    break;
                case '"':
                    output_ += "&quot;";
                    break;
                // A bare carriage return would be read back as a line feed, because XML parsers
                // unify line ends.
                case '\r':
                    output_ += "&#x0d;";
                    break;
                default:
                    output_ += c;
            }
        }
    }

    const CRV_XmlTree& tree_;
    std::vector<bool> has_text_;
    std::string output_;
};

// `text` must not lie in this tree, since Reserve empties it first. Finish clears what a failed
// run left before ParseConverted adds nodes again.
bool CRV_XmlTree::Parse(std::string_view text, Content content) {
    Reserve(text.size());
    XmlTreeBuilder builder(*this, content);
    return Finish(builder.Run(text, nullptr)) || ParseConverted(text, builder.Encoding(), content);
}

// Reads piece by piece, and loads the file as a whole only if that fails and the text has to be
// converted. Anything but a regular file is refused, as its size would say nothing about the
// content.
bool CRV_XmlTree::ParseFile(const std::string& path) {
    const FileStream file = FileOpen(path, "rb");
    struct stat info {};
    if (!file || fstat(fileno(file.get()), &info) != 0 || !S_ISREG(info.st_mode))
        return Finish(false);
    const auto length = static_cast<std::size_t>(info.st_size);
    Reserve(length);
    XmlTreeBuilder builder(*this, Content::Elements);
    if (Finish(builder.Run(file.get(), length))) return true;
    const std::optional<std::string> text = FileReadText(path);
    return text && ParseConverted(*text, builder.Encoding(), Content::Elements);
}

bool CRV_XmlTree::ParseBeginning(std::string_view text) {
    Reserve(text.size());
    XmlTreeBuilder builder(*this, Content::Texts);
    if (!builder.Run(text, nullptr)) {
        // A text that is merely cut short keeps the nodes of the first run if converting changes
        // nothing. Otherwise the second run starts from an empty tree, and its result doesn't
        // matter: whatever it read counts.
        const std::string converted = ToUtf8(text, builder.Encoding());
        // An encoding that the parser doesn't know ends it before the first element.
        if (converted != text || Root() == kNone) {
            Clear();
            static_cast<void>(XmlTreeBuilder(*this, Content::Texts).Run(converted, "UTF-8"));
        }
    }
    return Finish(Root() != kNone);
}

bool CRV_XmlTree::ParseConverted(std::string_view text, const std::string& encoding,
                                 Content content) {
    const std::string converted = ToUtf8(text, encoding);
    // The same bytes would fail again. With a declared encoding a second run is worth it even
    // then, because the "UTF-8" passed to the parser overrides the declaration.
    if (encoding.empty() && converted == text) return false;
    return Finish(XmlTreeBuilder(*this, content).Run(converted, "UTF-8"));
}

// Room for what comes of most texts, so that large projects aren't copied again and again. What
// isn't used takes no memory.
void CRV_XmlTree::Reserve(std::size_t length) {
    Clear();
    constexpr std::size_t kLargest = std::size_t{1} << 28;
    // These are estimates, one node for 36 bytes of text for example, and the vectors grow if they
    // fall short. The limit of 256 MiB keeps the request bounded for huge files.
    length = std::min(length, kLargest);
    nodes_.reserve(length / 36);
    attributes_.reserve(length / 7);
    text_.reserve(length / 2);
}

// Nothing stays of a text that couldn't be read whole.
bool CRV_XmlTree::Finish(bool whole) {
    if (!whole) Clear();
    // Nodes numbered from here on come from AddChild, and PrintWithOldBreaks gives them lines of
    // their own.
    parsed_count_ = static_cast<Element>(nodes_.size());
    return whole;
}

// Joins the direct texts in order, leaving out those inside child elements. After a reading with
// Content::Elements there are none.
std::string CRV_XmlTree::TextIn(Element element) const {
    std::string text;
    for (Element child = nodes_[element].first_child; child != kNone; child = nodes_[child].next) {
        if (nodes_[child].name == 0) text += TextAt(nodes_[child].first_attribute);
    }
    return text;
}

std::uint32_t CRV_XmlTree::FindAttribute(Element element, std::string_view name) const {
    const Node& node = nodes_[element];
    const Attribute* attribute = attributes_.data() + node.first_attribute;
    for (std::uint32_t i = 0; i < node.attribute_count; ++i) {
        if (TextAt(attribute[i].name) == name) return i;
    }
    return node.attribute_count;
}

CRV_XmlTree::Element CRV_XmlTree::FindChild(Element element, std::string_view name) const {
    Element child = FirstChild(element);
    while (child != kNone && Name(child) != name) child = NextSibling(child);
    return child;
}

CRV_XmlTree::Element CRV_XmlTree::AddChild(Element element, std::string_view name) {
    Node node;
    node.name = AddText(name);
    return AddNode(element, node);
}

void CRV_XmlTree::SetAttribute(Element element, std::string_view name, std::string_view value) {
    const std::uint32_t index = FindAttribute(element, name);
    const std::string kept(value);  // it may lie in this tree, whose texts move when they grow
    const Attribute attribute{AddText(name), AddText(kept)};
    Node& node = nodes_[element];
    // Only this attribute's entry changes; the old text stays in its block, where others may share
    // it.
    if (index < node.attribute_count) {
        attributes_[node.first_attribute + index] = attribute;
        return;
    }
    // An element's attributes stand side by side: they move to the end, where there is room.
    if (node.first_attribute + node.attribute_count != attributes_.size()) {
        // With attributes at 4 and 5 of 10, they are copied to 10 and 11 and the new one goes to
        // 12; places 4 and 5 are no longer used. The copy in between is needed because a vector
        // can't insert a range of itself.
        const std::vector<Attribute> moved(
            attributes_.begin() + node.first_attribute,
            attributes_.begin() + node.first_attribute + node.attribute_count);
        node.first_attribute = static_cast<std::uint32_t>(attributes_.size());
        attributes_.insert(attributes_.end(), moved.begin(), moved.end());
    }
    attributes_.push_back(attribute);
    ++node.attribute_count;
}

// Only unlinks the child: its node stays in `nodes_`, so all numbers remain valid and Count
// doesn't shrink. An element that isn't a direct child is left alone.
void CRV_XmlTree::RemoveChild(Element element, Element child) {
    Node& parent = nodes_[element];
    Element before = kNone;
    Element at = parent.first_child;
    while (at != kNone && at != child) {
        before = at;
        at = nodes_[at].next;
    }
    if (at == kNone) return;
    (before == kNone ? parent.first_child : nodes_[before].next) = nodes_[child].next;
    // AddNode appends behind `last_child`, so it must not go on naming the removed node.
    if (parent.last_child == child) parent.last_child = before;
    // From here NextSibling of the child gives kNone; a loop that removes must fetch the next one
    // beforehand.
    nodes_[child].next = kNone;
}

std::string CRV_XmlTree::Print() const {
    return XmlTreePrinter(*this).Print();
}

// Places in `text_` must stay below kLongMark, so texts go to `long_texts_` once the block nears
// that size. The third long text has number 2 and the place 0x80000002. Growing may move the
// block, which ends views into it.
std::uint32_t CRV_XmlTree::AddText(std::string_view text) {
    if (text.size() >= kLongText || text_.size() >= kLongMark - kLongText) {
        long_texts_.emplace_back(text);
        return static_cast<std::uint32_t>(long_texts_.size() - 1) | kLongMark;
    }
    const auto offset = static_cast<std::uint32_t>(text_.size());
    // TextAt finds the end of a short text by this NUL, so the text can't hold one itself.
    text_.append(text).push_back('\0');
    return offset;
}

CRV_XmlTree::Element CRV_XmlTree::AddNode(Element parent, const Node& node) {
    const auto added = static_cast<Element>(nodes_.size());
    nodes_.push_back(node);
    if (parent == kNone) return added;
    // Taken after push_back, which may move all nodes. The first node has no parent and is the
    // root, number 0, as the parser reports no text outside it.
    Node& above = nodes_[parent];
    (above.last_child == kNone ? above.first_child : nodes_[above.last_child].next) = added;
    above.last_child = added;
    return added;
}

void CRV_XmlTree::Clear() {
    // The lone NUL makes place 0 the empty text. No stored text can then get 0, which marks text
    // nodes and free entries in the builder's tables.
    text_.assign(1, '\0');
    long_texts_.clear();
    nodes_.clear();
    attributes_.clear();
    parsed_count_ = 0;
    root_ends_ = false;
    has_encoding_ = false;
    standalone_ = -1;
}

// If the file can't be read the tree stays as it was; if it can't be parsed the tree is empty.
bool XmlTreeLoadFile(CRV_XmlTree& tree, const std::string& path) {
    const std::optional<std::string> text = FileReadText(path);
    return text && tree.Parse(*text, CRV_XmlTree::Content::Everything);
}

bool XmlTreePrintDocument(const CRV_XmlTree& tree, const std::string& path) {
    return FileWriteAll(path, tree.Print());
}
