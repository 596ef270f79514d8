// Trains the trees of `FaceCascade`, and prints how well they do with pictures that they haven't seen.

#include "tools/faces/Pictures.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <optional>
#include <string>

namespace {

constexpr int DEPTH = 6;
constexpr std::size_t LEAVES = 1 << DEPTH;
constexpr int STAGES[] = {3, 5, 8, 12, 18, 24, 30}; // trees in each
constexpr float NEVER = -1e9F;

struct Node {
    std::array<std::int8_t, 4> offsets;
};

struct Example {
    Sample sample;
    float target = 0; // 1 for a face, -1 for none
    float sum = 0;    // what the trees say so far
    float weight = 0;
};
using Examples = std::vector<Example>;
using Part = std::span<Example*>;

class Trainer {
public:
    explicit Trainer(const std::vector<Picture>& faces, const std::vector<Picture>& others) : m_others(others) {
        constexpr int VARIANTS = 160;
        for (std::size_t face = 0; face < faces.size(); ++face)
            for (int i = 0; i < VARIANTS; ++i)
                m_faces.push_back({varyFace(faces, face, m_random), 1});
    }

    /// Gives the data with that many further trees, the last of which rejects windows.
    std::string addStage(int trees) {
        Examples examples = m_faces;
        collectOthers(examples);
        for (int i = 0; i < trees; ++i)
            addTree(examples);
        std::copy_n(examples.begin(), m_faces.size(), m_faces.begin());
        m_body.resize(m_body.size() - sizeof(float));
        append(m_body, chooseThreshold());
        std::string data(8, '\0');
        append(data, DEPTH);
        append(data, m_trees);
        data += m_body;
        m_cascade.emplace(data);
        return data;
    }

private:
    template <typename Value>
    static void append(std::string& data, const Value& value) {
        data.append(reinterpret_cast<const char*>(&value), sizeof value);
    }

    /// Windows that all trees so far take for faces.
    void collectOthers(Examples& examples) {
        constexpr std::size_t COUNT = 8'000;
        constexpr int PICTURES = 12'000;
        constexpr int DRAWS = 20'000; // from one picture before the next: memory is slow
        constexpr std::size_t MOST_OF_ONE = 40;
        constexpr int SMALLEST = 24;
        const std::size_t end = examples.size() + COUNT;
        for (int i = 0; i < PICTURES && examples.size() < end; ++i) {
            const Picture& picture = m_others[m_random() % m_others.size()];
            const int largest = std::min(picture.rows, picture.columns) - 3;
            if (largest < SMALLEST)
                continue;
            const std::size_t most = std::min(end, examples.size() + MOST_OF_ONE);
            for (int draws = 0; draws < DRAWS && examples.size() < most; ++draws) {
                const double part = m_random() / 4294967296.0;
                const int size = static_cast<int>(SMALLEST * std::pow(double(largest) / SMALLEST, part));
                const auto place = [&](int length) {
                    return size / 2 + 1 + static_cast<int>(m_random() % static_cast<unsigned>(length - size - 1));
                };
                FaceCascade::Window window{place(picture.rows), place(picture.columns), size, 0};
                if (!m_cascade || m_cascade->runCascade(picture.view(), window))
                    examples.push_back({takeSample(picture, window), -1, m_cascade ? window.score + m_last : 0});
            }
        }
    }

    void addTree(Examples& examples) {
        double total[2] = {};
        for (Example& example : examples) {
            example.weight = std::exp(-example.target * example.sum);
            total[example.target > 0] += example.weight;
        }
        std::vector<Example*> all;
        for (Example& example : examples) {
            example.weight /= static_cast<float>(total[example.target > 0]);
            all.push_back(&example);
        }
        std::array<Node, LEAVES> nodes{}; // from 1
        std::array<float, LEAVES> leaves{};
        split(all, 1, nodes, leaves);
        for (std::size_t i = 1; i < LEAVES; ++i)
            append(m_body, nodes[i]);
        append(m_body, leaves);
        append(m_body, NEVER);
        ++m_trees;
    }

    void split(Part part, std::size_t index, std::array<Node, LEAVES>& nodes, std::array<float, LEAVES>& leaves) {
        if (index >= LEAVES) {
            double weight = 1e-9;
            double sum = 0;
            for (const Example* example : part) {
                weight += example->weight;
                sum += example->weight * example->target;
            }
            leaves[index - LEAVES] = static_cast<float>(sum / weight);
            for (Example* example : part)
                example->sum += leaves[index - LEAVES];
            return;
        }
        constexpr int TRIES = 160;
        double best = -1;
        std::array<std::size_t, 2> pair{};
        for (int i = 0; i < TRIES; ++i) {
            const std::array<std::size_t, 2> next = {m_random() % (Sample::SIZE * Sample::SIZE),
                                                     m_random() % (Sample::SIZE * Sample::SIZE)};
            const double quality = rate(part, next);
            if (quality > best) {
                best = quality;
                pair = next;
            }
        }
        const auto offset = [](std::size_t position) { return static_cast<std::int8_t>(offsetOf(int(position))); };
        nodes[index].offsets = {offset(pair[0] / Sample::SIZE), offset(pair[0] % Sample::SIZE),
                                offset(pair[1] / Sample::SIZE), offset(pair[1] % Sample::SIZE)};
        const auto middle = std::stable_partition(part.begin(), part.end(), [&](const Example* example) {
            return example->sample.pixels[pair[0]] > example->sample.pixels[pair[1]];
        });
        const auto left = static_cast<std::size_t>(middle - part.begin());
        split(part.first(left), 2 * index, nodes, leaves);
        split(part.subspan(left), 2 * index + 1, nodes, leaves);
    }

    /// The larger, the less error remains after comparing these pixels.
    static double rate(Part part, const std::array<std::size_t, 2>& pair) {
        double weights[2] = {1e-12, 1e-12};
        double sums[2] = {};
        for (const Example* example : part) {
            const bool side = example->sample.pixels[pair[0]] <= example->sample.pixels[pair[1]];
            weights[side] += example->weight;
            sums[side] += example->weight * example->target;
        }
        return sums[0] * sums[0] / weights[0] + sums[1] * sums[1] / weights[1];
    }

    /// Low enough for nearly all faces.
    float chooseThreshold() {
        constexpr double LOST = 0.001;
        constexpr float MARGIN = 0.6F;
        std::vector<float> sums;
        for (const Example& face : m_faces)
            sums.push_back(face.sum);
        std::ranges::sort(sums);
        m_last = sums[static_cast<std::size_t>(LOST * static_cast<double>(sums.size()))] - MARGIN;
        return m_last;
    }

    const std::vector<Picture>& m_others;
    std::mt19937 m_random{1}; // so that the same pictures give the same file
    Examples m_faces;
    std::string m_body;                   // the trees, as in the file
    std::optional<FaceCascade> m_cascade; // of them, once a stage is complete
    int m_trees = 0;
    float m_last = 0; // threshold
};

/// Leaves every tenth picture out for the test.
std::vector<Picture> takeTest(std::vector<Picture>& pictures) {
    std::vector<Picture> test;
    std::vector<Picture> rest;
    for (std::size_t i = 0; i < pictures.size(); ++i)
        (i % 10 == 9 ? test : rest).push_back(std::move(pictures[i]));
    pictures = std::move(rest);
    return test;
}

std::ptrdiff_t countFound(const FaceCascade& cascade, const std::vector<Picture>& pictures) {
    constexpr int SMALLEST = 128;
    return std::ranges::count_if(
        pictures, [&](const Picture& picture) { return !cascade.findObjects(picture.view(), SMALLEST, 1).empty(); });
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "train-faces FOLDER FILE\n");
        return 2;
    }
    const std::filesystem::path folder = argv[1];
    std::vector<Picture> faces = loadPictures(folder / "faces");
    std::vector<Picture> others = loadPictures(folder / "others");
    std::vector<Picture> testFaces = takeTest(faces);
    const std::vector<Picture> testOthers = takeTest(others);
    if (testFaces.empty() || testOthers.empty()) {
        std::fprintf(stderr, "At least ten pictures are needed in each of \"faces\" and \"others\".\n");
        return 1;
    }
    std::ranges::transform(testFaces, testFaces.begin(), showFace);

    Trainer trainer(faces, others);
    std::string data;
    for (const int trees : STAGES) {
        data = trainer.addStage(trees);
        const FaceCascade cascade(data);
        std::printf("%zu bytes: %td of %zu faces found; a face seen in %td of %zu other pictures\n", data.size(),
                    countFound(cascade, testFaces), testFaces.size(), countFound(cascade, testOthers),
                    testOthers.size());
        std::fflush(stdout);
    }
    std::ofstream file(argv[2], std::ios::binary);
    file << data;
    return file.flush() ? 0 : 1;
}
