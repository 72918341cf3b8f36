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
    request.timeout = 60;
    call = Http::Send(std::move(request), WhileAlive(this, [this](const HttpReply& reply) { OnLoaded(reply); }));
}

void VideoPlayer::Stop() {
    call.Cancel();
    film.reset();
    hasBegun = false;
    time = 0;
    texture.reset();
    if (screen) screen->SetTexture(nullptr);
    if (screen) screen->SetAlpha(0);
    if (sound) sound->Stop();
}

void VideoPlayer::OnLoaded(const HttpReply& reply) {
    if (!reply.IsSuccess()) return Fail(reply.error);
    film = std::make_unique<Film>(reply.body);
}

void VideoPlayer::Fail(const std::string& reason) {
    Stop();
    failed.Raise(reason);
}

void VideoPlayer::Frame() {
    if (!film) return;
    if (film->GetState() == Film::State::Failed) return Fail(film->Error());
    if (film->GetState() == Film::State::Opening) return;
    if (hasBegun) time += Time::RealDelta();
    else Begin();
    if (auto picture = film->TakeFrame(time)) ShowPicture(std::move(*picture));
    if (time < film->Length() || !film->HasEnded()) return;
    Stop();
    ended.Raise();
}

void VideoPlayer::Begin() {
    hasBegun = true;
    if (!film->Sound()) return;
    if (!sound) sound = &object.Add<AudioSource>();
    sound->output = output;
    sound->clip = film->Sound();
    sound->Play();
}

void VideoPlayer::ShowPicture(Texture::Pixels pixels) {
    if (!screen) return;
    if (texture && texture->Width() == pixels.width && texture->Height() == pixels.height) {
        texture->Update(0, 0, pixels.width, pixels.height, pixels.rgba);
        screen->MarkChanged();
        return;
    }
    texture = Texture::FromPixels(std::move(pixels));
    screen->SetTexture(texture);
    screen->SetAlpha(1);
}

} // namespace engine
