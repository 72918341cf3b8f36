/*
 * Plays a downloaded film by polling it once a frame. Play requests the file, OnDownloaded makes a
 * Film of the reply, and Frame waits until the film leaves the Opening state, then starts the
 * sound and shows pictures by its own clock. A new film, a failure and the natural end all go
 * through Stop.
 */
#include "engine/video/VideoPlayer.h"

#include "engine/object/SceneObject.h"
#include "engine/time/Time.h"

namespace engine {

static const RegisterComponent<VideoPlayer> videoPlayer("VideoPlayer");

void VideoPlayer::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("screen", screen)("onEnd", ended);
    fields.Operation("Stop", &VideoPlayer::Stop, this);
}

void VideoPlayer::Play(const std::string& url) {
    Stop();
    HttpRequest request;
    request.url = url;
    request.timeout = 60; // seconds
    download = Http::Send(std::move(request), WhileAlive(this, [this](const HttpReply& reply) { OnDownloaded(reply); }));
}

void VideoPlayer::Stop() {
    download.Cancel();
    film.reset();
    hasStarted = false;
    time = 0;
    texture.reset();
    if (screen) {
        screen->SetTexture(nullptr);
        screen->SetAlpha(0);
    }
    if (sound) sound->Stop();
}

void VideoPlayer::OnDownloaded(const HttpReply& reply) {
    if (reply.IsSuccess()) film = std::make_unique<Film>(reply.body);
    else Fail(reply.error);
}

void VideoPlayer::Fail(const std::string& reason) {
    Stop();
    failed.Raise(reason);
}

void VideoPlayer::Frame() {
    if (!film || film->GetState() == Film::State::Opening) return;
    if (film->GetState() == Film::State::Failed) {
        Fail(film->Error());
        return;
    }

    if (hasStarted) {
        time += Time::RealDelta();
    } else {
        // The clock stays at 0 in this first frame, because the last delta covers time before the
        // film began.
        hasStarted = true;
        StartSound();
    }
    std::optional<Texture::Pixels> newFrame = film->TakeFrame(time);
    if (newFrame) ShowFrame(std::move(*newFrame));

    // The pictures can run out before the length is over, or the other way round.
    const bool isOver = time >= film->Length() && film->HasEnded();
    if (!isOver) return;
    // Stop comes first, so that a listener can call Play without its new film being stopped.
    Stop();
    ended.Raise();
}

void VideoPlayer::StartSound() {
    if (!film->Sound()) return;
    if (!sound) sound = &object.Add<AudioSource>();
    sound->output = output;
    sound->clip = film->Sound();
    sound->Play();
}

void VideoPlayer::ShowFrame(Texture::Pixels pixels) {
    if (!screen) return;
    // Stop clears the texture, so the first picture of a film takes the path below, which also
    // makes the screen visible again.
    const bool canReuseTexture = texture && texture->Width() == pixels.width && texture->Height() == pixels.height;
    if (canReuseTexture) {
        texture->Update(0, 0, pixels.width, pixels.height, pixels.rgba);
        screen->MarkChanged();
        return;
    }
    texture = Texture::FromPixels(std::move(pixels));
    screen->SetTexture(texture);
    screen->SetAlpha(1);
}

} // namespace engine
