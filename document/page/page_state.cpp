/*
 * Keeps the states of a page for undo and brings them back with as little reading as possible.
 * PageKeepState writes the layers whose texts are out of date to a file and describes the page as
 * a list of rows, parents before children, that point at texts in this or earlier files.
 * PageRestoring compares such rows with the layers of the page: Read fetches the texts that no
 * present layer can supply, and Finish, to be called after Read has succeeded, exchanges the
 * layers. Both directions rely on a layer's kept flag, which says that kept_text still describes
 * it.
 */
#include "document/page/page_state.h"

#include <algorithm>
#include <functional>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "document/object/object.h"
#include "document/page/layer_xml.h"
#include "document/page/page.h"
#include "document/project/project_xml_context.h"
#include "foundation/special_folders.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"

namespace {

using Row = PageLayers::Row;

// Whether the layers in this one have texts of their own.
bool IsFolderText(const CRV_VexoLayer& layer) {
    // Such a folder is written as its start alone, and its children get rows of their own. A layer
    // of another kind is one text together with the layers below it.
    return layer.IsPlainFolder() && layer.Objects().empty();
}

template <class Visit>
void ForEachObject(CRV_VexoObject& object, Visit&& visit) {
    visit(object);
    if (object.children.empty() || IsPlainGroup(object)) return;
    for (CRV_VexoObject* const child : object.children) ForEachObject(*child, visit);
}

// With the layers below it. Members of groups have layers of their own.
template <class OnLayer, class OnObject>
void ForEachIn(CRV_VexoLayer& layer, OnLayer&& on_layer, OnObject&& on_object) {
    on_layer(layer);
    for (const auto& object : layer.Objects()) ForEachObject(*object, on_object);
    for (const auto& child : layer.children) ForEachIn(*child, on_layer, on_object);
}

// What is selected belongs to the page: texts of layers don't tell it.
class SelectionAside {
public:
    explicit SelectionAside(CRV_VexoLayer& layer) {
        ForEachIn(
            layer, [](CRV_VexoLayer&) {},
            [&](CRV_VexoObject& object) {
                if (std::exchange(object.selected, false)) selected_.push_back(&object);
            });
    }
    ~SelectionAside() {
        for (CRV_VexoObject* const object : selected_) object->selected = true;
    }
    SelectionAside(const SelectionAside&) = delete;
    SelectionAside& operator=(const SelectionAside&) = delete;

private:
    // Bare pointers, so no object of the layer may be deleted while this lives.
    std::vector<CRV_VexoObject*> selected_;
};

// ---- keeping a state

class StateWriter {
public:
    explicit StateWriter(const std::string& path) : made_(std::make_shared<LayerTextFile>(path)) {
        context_.mode = ProjectXmlWriteMode::Undo | ProjectXmlWriteMode::Snapshot |
                        ProjectXmlWriteMode::LayerTexts;
    }

    // Depth-first: a folder with two layers, followed by another layer, gives the depths 0, 1, 1,
    // 0. Exchange rebuilds the nesting from this order and these depths.
    void AddRows(PageLayers& state, const CRV_VexoLayerList& rows, int depth) {
        for (const auto& layer : rows) {
            const bool folder = IsFolderText(*layer);
            if (!layer->kept) Write(*layer, folder);
            // Rows hold bare file pointers. Until CollectFiles takes shared ones, the kept_text of
            // the layers keeps the files alive.
            const LayerText& text = layer->kept_text;
            state.rows.push_back({text.file.get(), text.place, text.hash, text.size,
                                  static_cast<std::uint16_t>(depth), folder});
            if (folder) AddRows(state, layer->children, depth + 1);
        }
    }

    // The layers that were written are marked only now: a failure leaves them to the next try.
    [[nodiscard]] bool Finish() {
        made_->side_files = std::move(context_.side_files);
        const bool whole = made_->Finish();
        for (CRV_VexoLayer* const layer : written_) {
            layer->kept = whole;
            // Without a complete file, the texts written in this round can't be relied on, so the
            // layers forget them and are written again next time.
            if (!whole) layer->kept_text = {};
        }
        return whole;
    }

private:
    void Write(CRV_VexoLayer& layer, bool folder) {
        // A new buffer for each layer, without an XML header, because Read later joins many of
        // these texts into one document.
        writer_.OpenBuffer({.write_header = false});
        if (folder) {
            LayerWriteStartXml(layer, writer_, context_);
        } else {
            // At the end of each step: what shows is what this text brings back.
            layer.RebuildDecorations();
            const SelectionAside aside(layer);
            LayerWriteXml(layer, writer_, context_);
        }
        const std::string& text = writer_.Text();
        const std::uint64_t hash = std::hash<std::string_view>{}(text);
        LayerText& kept = layer.kept_text;
        // A layer that was touched but gives the same text keeps its old place, and nothing is
        // appended. Its row then equals the earlier one, which lets KeepLayers see that the state
        // hasn't changed.
        if (!kept.file || kept.hash != hash || kept.size != text.size())
            kept = {made_, made_->Append(text), hash, static_cast<std::uint32_t>(text.size())};
        written_.push_back(&layer);
    }

    std::shared_ptr<LayerTextFile> made_;
    CRV_VexoProjectXmlContext context_;
    CRV_XmlWriterMemory writer_;
    std::vector<CRV_VexoLayer*> written_;
};

// Counts for each file the bytes that this state needs. Files are shared between states, so old
// counts are cleared in a pass of their own before adding. A count of 0 then marks a file not yet
// listed, which works because texts aren't empty.
void CollectFiles(PageLayers& state) {
    for (const Row& row : state.rows) row.file->used = 0;
    for (const Row& row : state.rows) {
        if (row.file->used == 0) state.files.push_back(row.file->shared_from_this());
        row.file->used += row.size;
    }
}

constexpr std::uint64_t kSmallFile = 65536;

// True for files with little in them that the page still needs, once these take too much room.
bool IsWaste(const LayerTextFile& file) {
    // A file of 1,000,000 bytes counts as waste with 400,000 of them in use, but not with 600,000;
    // one below 65,536 bytes counts however much is used.
    return file.Size() < kSmallFile || file.used < file.Size() / 2;
}

bool HasMuchWaste(const PageLayers& state) {
    constexpr int kMostSmallFiles = 100;
    constexpr std::uint64_t kLittle = 16'000'000;
    std::uint64_t size = 0, used = 0;
    int small = 0;
    for (const auto& file : state.files) {
        size += file->Size();
        used += file->used;
        small += file->Size() < kSmallFile;
    }
    // With 20 MB in use, the files may take up to 56 MB, twice the use and 16 MB more, before
    // tidying starts.
    return small > kMostSmallFiles || size > 2 * used + kLittle;
}

template <class IsForgotten>
void ForgetTexts(const CRV_VexoLayerList& rows, const IsForgotten& is_forgotten) {
    for (const auto& layer : rows) {
        if (is_forgotten(layer->kept_text)) {
            layer->kept_text = {};
            layer->kept = false;
        }
        // Goes down just where AddRows does, since layers inside another text have no kept text of
        // their own to forget.
        if (IsFolderText(*layer)) ForgetTexts(layer->children, is_forgotten);
    }
}

// Gives the shared list of rows for the page as it is now, or null when the file couldn't be
// completed. In that case the page stays marked as changed, so the next call tries again.
std::shared_ptr<const PageLayers> KeepLayers(CRV_VexoPage& page, const std::string& path,
                                             bool may_tidy = true) {
    // The page refers to its last list weakly: the states own it, and once they are gone lock
    // gives null and a new list is made.
    auto last = page.kept_layers.lock();
    if (last && !page.layers.changed) return last;
    auto layers = std::make_shared<PageLayers>();
    layers->rows.reserve(page.layers.size());
    StateWriter writer(path);
    writer.AddRows(*layers, page.layers, 0);
    if (!writer.Finish()) return nullptr;
    page.layers.changed = false;
    // The edits led back to the same texts, so the states share one list.
    if (last && last->rows == layers->rows) return last;

    CollectFiles(*layers);
    page.kept_layers = layers;
    if (!may_tidy || !HasMuchWaste(*layers)) return layers;
    // Layers whose texts lie in wasteful files forget them and are written together into a new
    // file. IsWaste needs a file in each text, which the successful Finish above ensures.
    ForgetTexts(page.layers, [](const LayerText& text) { return IsWaste(*text.file); });
    // Without this, the second call would find the list just made, still alive here, and return it
    // untidied.
    page.layers.changed = true;
    // The suffix keeps the second file apart from the one just written at this path, and false
    // ends the recursion after one round.
    return KeepLayers(page, path + "_", false);
}

// The place of the text that tells of the current layer.
std::size_t FindCurrentRow(const CRV_VexoPage& page, const PageLayers& layers) {
    const CRV_VexoLayer* current = page.current_layer;
    if (!current) return layers.rows.size();
    // Climbs to the outermost ancestor that isn't a mere folder, because its text contains the
    // layers below. For a current layer C inside an ordinary layer L in a folder F, the row is
    // that of L.
    for (const CRV_VexoLayer* row = current; row; row = row->parent)
        if (!IsFolderText(*row)) current = row;
    const LayerText& text = current->kept_text;
    const auto found = std::ranges::find_if(layers.rows, [&](const Row& row) {
        return row.hash == text.hash && row.size == text.size;
    });
    // When nothing matches, this is the number of rows, the same answer as without a current
    // layer, and LayerAt turns it into null.
    return static_cast<std::size_t>(found - layers.rows.begin());
}

}  // namespace

std::shared_ptr<const PageState> PageKeepState(CRV_VexoPage& page, const std::string& path) {
    auto state = std::make_shared<PageState>();
    state->id = page.id;
    state->name = page.name;
    state->color = page.color;
    state->next_layer = page.next_layer;
    state->selected.reserve(page.selection.Objects().size());
    // Ids rather than pointers, because restoring may replace the objects by newly read ones.
    for (const CRV_VexoObject* const object : page.selection.Objects())
        state->selected.push_back(object->id);
    if (page.current_layer) state->current_layer = page.current_layer->id;
    state->layers = KeepLayers(page, path);
    if (!state->layers) return nullptr;
    // Has to come after KeepLayers, which brings the kept_text that is searched for up to date.
    state->current_row = FindCurrentRow(page, *state->layers);
    return state;
}

// Makes the next PageKeepState write all layers anew. States that exist already keep their files,
// which their lists own.
void PageForgetStates(CRV_VexoPage& page) {
    ForgetTexts(page.layers, [](const LayerText&) { return true; });
    page.kept_layers.reset();
    page.layers.changed = true;
}

// ---- going back to a state

namespace {

// Hiding, locking and unfolding make no undo steps, so Undo and Redo leave them as they are now.
class ViewStates {
public:
    void Collect(CRV_VexoLayer& layer) {
        ForEachIn(
            layer,
            [&](const CRV_VexoLayer& each) {
                // Stored by id, as the layer itself is about to be deleted and a newly read one
                // takes its place.
                layers_[each.id] = {each.visible, each.locked, each.expanded};
            },
            [&](const CRV_VexoObject& object) {
                objects_[object.id] = {object.visible, object.locked, false};
            });
    }
    // True when something in the layer differed.
    bool GiveTo(CRV_VexoLayer& layer) const {
        bool differed = false;
        ForEachIn(
            layer,
            [&](CRV_VexoLayer& each) {
                const auto found = layers_.find(each.id);
                // A layer that wasn't among the removed ones has no present view, so it keeps what
                // its text says.
                if (found == layers_.end()) return;
                const States now{each.visible, each.locked, each.expanded};
                differed |= now != found->second;
                std::tie(each.visible, each.locked, each.expanded) = found->second;
            },
            [&](CRV_VexoObject& object) {
                const auto found = objects_.find(object.id);
                if (found == objects_.end()) return;
                const auto& [visible, locked, unused] = found->second;
                differed |= object.visible != visible || object.locked != locked;
                object.visible = visible;
                object.locked = locked;
            });
        return differed;
    }

private:
    using States = std::tuple<bool, bool, bool>;
    std::unordered_map<int, States> layers_, objects_;
};

// Borders, stones and strips of removed layers, for the same objects when they are read again.
class Built {
public:
    void TakeFrom(CRV_VexoLayer& layer) {
        ForEachIn(
            layer, [](CRV_VexoLayer&) {},
            [&](CRV_VexoObject& object) {
                // Moved rather than copied, which leaves the object without its outlines; so this
                // is meant for layers that are about to be deleted.
                if (object.decorations.digest != 0)
                    outlines_[object.id] = std::move(object.decorations);
            });
    }
    void GiveTo(CRV_VexoLayer& layer) {
        ForEachIn(
            layer, [](CRV_VexoLayer&) {},
            [&](CRV_VexoObject& object) {
                BuiltOutlines& gets = object.decorations;
                const auto found = outlines_.find(object.id);
                if (found != outlines_.end()) gets = std::move(found->second);
            });
    }

private:
    std::unordered_map<int, BuiltOutlines> outlines_;  // by their objects
};

CRV_VexoLayer* FindById(CRV_VexoLayer& layer, int id) {
    if (layer.id == id) return &layer;
    for (const auto& child : layer.children)
        if (CRV_VexoLayer* const found = FindById(*child, id)) return found;
    return nullptr;
}

}  // namespace

// Splits the page into an unchanged start, an unchanged end and a middle that is exchanged. Going
// from A B C D to A X C D, same_before_ is 1, same_behind_ is 2, and placed_ has one entry, for X.
// The page and the state are held by reference and must outlive this.
class PageRestoring::Work {
public:
    Work(CRV_VexoPage& page, const PageState& state)
        : page_(page), state_(state), rows_(state.layers->rows) {}

    // Leaves the page as it is, so after a failure the caller can drop the whole attempt without
    // harm to the layers.
    bool Read() {
        CollectNow(page_.layers, 0);
        FindSameEnds();
        std::unordered_map<std::uint64_t, CRV_VexoLayer*> here;
        // Layers of the middle can be used again at another place or in another folder, so they
        // are looked up by text and not by position.
        for (std::size_t i = same_before_; i < now_.size() - same_behind_; ++i)
            if (now_[i].layer->kept) here.emplace(now_[i].layer->kept_text.hash, now_[i].layer);

        LayerTextReader reader;
        std::string texts = "<layers>\n";
        for (std::size_t i = same_before_; i < rows_.size() - same_behind_; ++i) {
            const Row& row = rows_[i];
            const auto found = here.find(row.hash);
            const bool stays = found != here.end() && HasText(*found->second, row);
            placed_.push_back(stays ? found->second : nullptr);
            if (stays) {
                // A layer can fill one place only; a second row with the same text has to be read.
                here.erase(found);
                continue;
            }
            if (!reader.Read(row.file->Path(), row.place, row.size, texts)) return false;
            // The text of a folder is just its start. Closed here, it reads as an empty folder,
            // and Exchange puts its children in by their depth.
            if (row.folder) texts += kLayerFolderEnd;
            ++missing_;
        }
        texts += "</layers>\n";
        // Exchange takes one read layer for each missing row, so a document with fewer or more has
        // to be refused before the page is touched.
        return missing_ == 0 || (texts_.LoadFromText(texts) && CountLayers() == missing_);
    }

    ExchangedLayers Finish() {
        const UncountedEdits restoring;
        // The selection is emptied first because Exchange deletes objects that it may refer to.
        SelectionClear(page_.selection);
        page_.selection.nodes.clear();
        // The second condition covers pure removal, when no row needs placing but layers in the
        // middle still have to go.
        if (!placed_.empty() || same_before_ + same_behind_ < now_.size()) Exchange();
        page_.kept_layers = state_.layers;
        // Layers at both ends are kept by definition, so only the placed ones can differ from the
        // state. Exchange has filled the empty places by now. If all are kept, the next KeepLayers
        // returns the state's own list at once.
        page_.layers.changed = std::ranges::any_of(
            placed_, [](const CRV_VexoLayer* const layer) { return !layer->kept; });

        page_.name = state_.name;
        page_.color = state_.color;
        page_.next_layer = state_.next_layer;
        for (const int id : state_.selected) {
            CRV_VexoObject* const object = page_.FindObject(id);
            // Hidden objects stay unselected even if the state had them selected, since the
            // present visibility was carried over.
            if (!object || !object->visible) continue;
            SelectionAdd(page_.selection, *object);
            object->SetSelected(true);
        }
        CRV_VexoLayer* const row = LayerAt(state_.current_row);
        // The row may stand for a layer with others below it, so the current one is looked for
        // inside it by id.
        PageMakeLayerCurrent(page_, row ? FindById(*row, state_.current_layer) : nullptr);
        return std::move(read_);
    }

private:
    struct Now {
        CRV_VexoLayer* layer;
        int depth;
    };

    static bool HasText(const CRV_VexoLayer& layer, const Row& row) {
        return layer.kept && layer.kept_text.hash == row.hash && layer.kept_text.size == row.size;
    }

    // The ends stay where they are, so unlike in the middle the depth must match too.
    bool IsSame(const Now& now, const Row& row) const {
        return now.depth == row.depth && HasText(*now.layer, row);
    }

    void CollectNow(const CRV_VexoLayerList& rows, int depth) {
        if (depth == 0) now_.reserve(rows.size());
        for (const auto& layer : rows) {
            now_.push_back({layer.get(), depth});
            if (IsFolderText(*layer)) CollectNow(layer->children, depth + 1);
        }
    }

    // Counts equal layers from the start, then from the end, without letting the two overlap: from
    // A A to A, the start takes the only row, and the second A is removed. The end is then
    // shortened until it begins at depth 0; depths 1, 1, 0 leave just the last. Otherwise its
    // first layers could lie in a folder that is exchanged.
    void FindSameEnds() {
        const std::size_t most = std::min(now_.size(), rows_.size());
        while (same_before_ < most && IsSame(now_[same_before_], rows_[same_before_]))
            ++same_before_;
        while (same_behind_ < most - same_before_ &&
               IsSame(now_[now_.size() - 1 - same_behind_], rows_[rows_.size() - 1 - same_behind_]))
            ++same_behind_;
        // What lies in a folder is placed together with it.
        while (same_behind_ > 0 && now_[now_.size() - same_behind_].depth > 0) --same_behind_;
    }

    std::size_t CountLayers() const {
        std::size_t count = 0;
        for (const CRV_XmlNodeHandle& element : XmlNodeGetChildren(texts_.GetFirstChild()))
            count += XmlNodeGetName(element).starts_with("layer");
        return count;
    }

    // Hands the layer over to the caller, who deletes it by dropping the result.
    std::unique_ptr<CRV_VexoLayer> Take(CRV_VexoLayer& layer) {
        CRV_VexoLayerList& list = layer.parent ? layer.parent->children : page_.layers;
        std::unique_ptr<CRV_VexoLayer> taken = list.Take(layer);
        layer.parent = nullptr;
        return taken;
    }

    void Exchange() {
        const CRV_VexoLayer* const anchor =
            same_behind_ > 0 ? now_[now_.size() - same_behind_].layer : nullptr;
        std::unordered_map<CRV_VexoLayer*, std::unique_ptr<CRV_VexoLayer>> staying;
        for (CRV_VexoLayer* const layer : placed_)
            if (layer) staying.emplace(layer, nullptr);
        ViewStates states;
        Built built;
        // Backwards, so that children leave a folder before the folder goes. In the other order,
        // deleting a folder would take along layers that are to stay.
        for (std::size_t i = now_.size() - same_behind_; i-- > same_before_;) {
            CRV_VexoLayer& layer = *now_[i].layer;
            const auto stays = staying.find(&layer);
            if (stays == staying.end()) {
                states.Collect(layer);
                built.TakeFrom(layer);
            }
            std::unique_ptr<CRV_VexoLayer> taken = Take(layer);
            if (stays != staying.end()) stays->second = std::move(taken);
        }

        CRV_VexoLayer read(page_, true, LayerStype::Folder);
        read.SetPage(&page_);
        ReadMissing(read, built);
        std::vector<CRV_VexoLayer*> folders = FoldersAround();
        for (std::size_t i = 0; i < placed_.size(); ++i) {
            const Row& row = rows_[same_before_ + i];
            std::unique_ptr<CRV_VexoLayer> layer;
            if (placed_[i]) {
                layer = std::move(staying[placed_[i]]);
            } else {
                // The texts were joined in the order of the rows, so the front one belongs to this
                // row.
                layer = read.children.Take(*read.children.Front());
                const bool differed = states.GiveTo(*layer);
                layer->kept_text = {row.file->shared_from_this(), row.place, row.hash, row.size};
                // Where the present view differs from the text, the layer counts as not kept, and
                // the next state writes it again.
                layer->kept = !differed;
                placed_[i] = layer.get();
                read_.push_back(layer.get());
            }
            // Entry 0 is the page, and a row of depth d goes into entry d. For folder A at 0, B at
            // 1 and C at 0, the list is page, then page and A, then page again. Depth grows by one
            // at most, and only after a folder, so this doesn't add entries.
            folders.resize(row.depth + std::size_t{1});
            CRV_VexoLayer* const folder = folders.back();
            layer->parent = folder;
            (folder ? folder->children : page_.layers)
                .Insert(std::move(layer), folder ? nullptr : anchor);
            // The pointer is taken from placed_, as layer has been moved from.
            if (row.folder) folders.push_back(placed_[i]);
        }
    }

    void ReadMissing(CRV_VexoLayer& into, Built& built) {
        if (missing_ == 0) return;
        CRV_VexoProjectXmlContext context;
        context.current_layer_id = -1;
        context.side_file_folder = GetAssetsFolder();
        ReadLayersFromXml(texts_.GetFirstChild(), page_, &into, context);
        PageLinkGroups(page_, into.children);
        // Must precede RebuildDecorations; given afterwards, the old outlines would replace what
        // had just been built.
        built.GiveTo(into);
        for (const auto& layer : into.children) layer->RebuildDecorations();
    }

    // The folders that the layer before the exchanged ones lies in, outermost first; the first is
    // the page. That layer may be one itself.
    std::vector<CRV_VexoLayer*> FoldersAround() const {
        std::vector<CRV_VexoLayer*> folders;
        if (same_before_ > 0) {
            CRV_VexoLayer* layer = now_[same_before_ - 1].layer;
            if (!IsFolderText(*layer)) layer = layer->parent;
            for (; layer; layer = layer->parent) folders.push_back(layer);
        }
        folders.push_back(nullptr);
        std::ranges::reverse(folders);
        return folders;
    }

    // Rows in the end are counted from the back: with 10 rows, 12 earlier layers and 3 of them in
    // the end, row 8 is now_[10]. Entries of now_ in the middle may be deleted after Exchange, so
    // those rows go through placed_.
    CRV_VexoLayer* LayerAt(std::size_t row) const {
        const std::size_t count = rows_.size();
        if (row >= count) return nullptr;
        if (row < same_before_) return now_[row].layer;
        if (row >= count - same_behind_) return now_[now_.size() - (count - row)].layer;
        return placed_[row - same_before_];
    }

    CRV_VexoPage& page_;
    const PageState& state_;
    const std::vector<Row>& rows_;
    std::vector<Now> now_;
    std::size_t same_before_ = 0, same_behind_ = 0;  // layers at both ends that stay as they are
    std::vector<CRV_VexoLayer*> placed_;  // those between them; none for a text that is read
    std::size_t missing_ = 0;
    ExchangedLayers read_;
    CRV_XmlReader texts_;
};

PageRestoring::PageRestoring(CRV_VexoPage& page, const PageState& state)
    : work_(std::make_unique<Work>(page, state)) {}
PageRestoring::~PageRestoring() = default;
PageRestoring::PageRestoring(PageRestoring&&) noexcept = default;

bool PageRestoring::Read() {
    return work_->Read();
}

ExchangedLayers PageRestoring::Finish() {
    return work_->Finish();
}
