#include "audio/camera/webcamcapture.h"

#include <deque>
#include <mutex>

#include "audio/camera/cameragraph.h"
#include "audio/capture/sessionclock.h"
#include "common/system/privacy.h"

namespace {

constexpr size_t KeptPictures = 12;
constexpr DWORD LookPeriod = 20, RetryPeriod = 500;
// Cameras are slow in the dark, and even slower when they start.
constexpr int64_t LongestGap = 10 * Second;
// A camera that sends nothing after it was opened again may belong to a phone without a network. It may go on
// by itself or must be opened again, but not all the time, because its driver may hang.
constexpr int64_t LongestGapAtReturn = 60 * Second;

CameraPicture Turned(const CameraPicture& picture, int quarters)
{
    const int width = picture.width, height = picture.height;
    CameraPicture turned{{width, height}, picture.time};
    if (quarters % 2) std::swap(turned.width, turned.height);
    turned.pixels.reserve(picture.pixels.size());
    for (int y = 0; y < turned.height; ++y)
        for (int x = 0; x < turned.width; ++x)
            turned.pixels.push_back(picture.pixels[quarters == 1   ? (height - 1 - x) * width + y
                                                   : quarters == 2 ? (height - 1 - y) * width + width - 1 - x
                                                                   : x * width + width - 1 - y]);
    return turned;
}

} // namespace

// Exists longer than the object if a driver hangs.
struct WebcamCapture::Feed
{
    // A loose cable only interrupts the camera for a moment, so it is opened again.
    static void Run(const std::shared_ptr<Feed>& feed, int device, CString name, const CameraFormat& format,
                    std::stop_token stop)
    {
        State end;
        while ((end = Use(feed, device, name, format, stop)) != Running && !stop.stop_requested() &&
               feed->MayReturn()) {
            feed->isAway = true;
            const int64_t start = SteadyMicroseconds();
            Sleep(RetryPeriod);
            // On some laptops, the clock goes on while the computer is asleep.
            const int64_t waited = SteadyMicroseconds() - start;
            if (waited > SessionClock::LongestGap) feed->lossTime += waited;
        }
        feed->isAway = false;
        if (end != Running && !stop.stop_requested()) feed->Fail(end);
    }

    // Returns why the camera doesn't work, or Running if it was stopped.
    static State Use(const std::shared_ptr<Feed>& feed, int device, CString& name, const CameraFormat& format,
                     const std::stop_token& stop)
    {
        auto graph = std::make_unique<CameraGraph>([feed, quarters = format.rotation & 3](CameraPicture one) {
            feed->Add(quarters ? Turned(one, quarters) : std::move(one));
        });
        if (!graph->BindDevice(device, name))
            return name.empty() || ListCameras().empty() ? NoCamera : NotConnected;
        const bool isBuilt = graph->BuildGraph(format.size, format.frameRate);
        feed->SetSizes(graph->FrameSizes());
        feed->lastPictureTime = SteadyMicroseconds();
        feed->hasPictures = false;
        if (!isBuilt || !graph->Run()) return Unusable;
        for (int64_t lastLook = feed->lastPictureTime; !stop.stop_requested();) {
            const bool isLost = graph->WaitForLoss(LookPeriod);
            const int64_t now = SteadyMicroseconds();
            // The computer has slept.
            if (now - std::exchange(lastLook, now) > Second) feed->lastPictureTime = now;
            const int64_t longest = feed->waitsToTheEnd && feed->isAway ? LongestGapAtReturn : LongestGap;
            if (!isLost && now - feed->lastPictureTime <= longest) continue;
            if (feed->hasPictures) feed->lossTime = now;
            // The driver of a removed camera may hang.
            const BackgroundPtr<CameraGraph> removed(graph.release());
            return Lost;
        }
        return Running;
    }

    bool MayReturn()
    {
        const std::lock_guard guard(lock);
        return newest && (waitsToTheEnd || SteadyMicroseconds() - lossTime < LongestGap);
    }

    void SetSizes(std::vector<CSize> offered)
    {
        const std::lock_guard guard(lock);
        sizes = std::move(offered);
    }

    void Add(CameraPicture picture)
    {
        const std::lock_guard guard(lock);
        // Users of the pictures rely on the first one's size. A damaged JPEG file may claim another one, and
        // a camera that returns with another size is still missing.
        if (newest && !(picture.Size() == newest->Size())) return;
        lastPictureTime = picture.time;
        hasPictures = true;
        isAway = false;
        newest = std::make_shared<CameraPicture>(std::move(picture));
        pictures.push_back(newest);
        if (pictures.size() > KeptPictures) pictures.pop_front();
        if (state == Opening) state = Running;
    }

    // A camera that another program uses may start but deliver no pictures.
    void Fail(State why)
    {
        const std::lock_guard guard(lock);
        state = newest ? Lost : why == Lost ? Unusable : why;
    }

    bool waitsToTheEnd = false; // set before the thread starts
    int64_t lossTime = 0;       // when it was noticed that a running camera is missing
    std::mutex lock;
    std::atomic<State> state = Opening;
    std::atomic<bool> isAway = false, hasPictures = false; // the latter since it was opened
    std::atomic<int64_t> lastPictureTime = 0;
    std::vector<CSize> sizes;
    std::deque<SharedCameraPicture> pictures;
    SharedCameraPicture newest;
};

WebcamCapture::WebcamCapture() : feed(std::make_shared<Feed>()) {}

std::vector<WebcamCapture::Device> WebcamCapture::ListVideoDevices()
{
    std::vector<Device> devices;
    for (const ComPtr<IMoniker>& camera : ListCameras())
        devices.push_back({DeviceProperty(camera.Get(), L"FriendlyName").value_or(""),
                           DeviceProperty(camera.Get(), L"Description").value_or("")});
    return devices;
}

void WebcamCapture::Start(int device, const CameraFormat& format, const CString& name, bool waitsToTheEnd)
{
    Stop();
    feed = std::make_shared<Feed>();
    feed->waitsToTheEnd = waitsToTheEnd;
    worker = CThread(
        [=, feed = feed, previous = std::make_shared<CThread>(std::move(worker))](std::stop_token stop) {
            previous->JoinOrGiveUp(longestClose);
            if (!stop.stop_requested()) Feed::Run(feed, device, name, format, stop);
        });
}

WebcamCapture::State WebcamCapture::GetState() const
{
    return feed->state;
}

bool WebcamCapture::IsAway() const
{
    return feed->isAway;
}

std::vector<CSize> WebcamCapture::FrameSizes() const
{
    const std::lock_guard guard(feed->lock);
    return feed->sizes;
}

SharedCameraPicture WebcamCapture::Newest() const
{
    const std::lock_guard guard(feed->lock);
    return feed->newest;
}

std::vector<SharedCameraPicture> WebcamCapture::TakePictures()
{
    const std::lock_guard guard(feed->lock);
    const std::deque<SharedCameraPicture> taken = std::exchange(feed->pictures, {});
    return {taken.begin(), taken.end()};
}

CString DescribeCameraFault(WebcamCapture::State state, bool hasEnded)
{
    if (hasEnded && state == WebcamCapture::Opening) state = WebcamCapture::Unusable;
    constexpr const char* Texts[]{"",
                                  "",
                                  "No webcam was found.",
                                  "The webcam could not be started. Another program may be using it.",
                                  "The webcam was removed, or has stopped.",
                                  "The chosen webcam is not connected. Connect it, or choose another one."};
    const CString obstacle = state >= WebcamCapture::NoCamera ? PrivacyObstacle(PrivateDevice::Camera) : "";
    return obstacle.empty() ? Texts[state] : obstacle;
}
