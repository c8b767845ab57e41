using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Vantrel.Engine;

/// <summary>The system's default audio device. If the player chooses another one, the sound follows.</summary>
internal sealed unsafe class SdlSoundCard : ISoundCard
{
    /// <summary>Milliseconds between two checks of the device list.</summary>
    private const int LookInterval = 1000;

    /// <summary>Milliseconds after which an attempt to start SDL's audio counts as slow.</summary>
    private const int SlowStart = 5000;

    /// <summary>Milliseconds of slow attempts in a row after which there are no more.</summary>
    private const int MaxDelay = 10_000;

    private string? _problem;
    private SDL_AudioStream* _stream;
    private long _nextLook;
    private bool _hasPlayed;

    /// <summary>Milliseconds that slow attempts in a row have taken; 0 once a device has been opened.</summary>
    private long _delay;

    /// <summary>Must be called on the main thread, like <see cref="Renew"/> and Dispose. The other methods can be called on any thread.</summary>
    public SdlSoundCard()
    {
        SilenceAlsa();
        Begin();
    }

    public int Waiting => IsLookDue() && IsGone() ? -1 : SDL_GetAudioStreamQueued(_stream) / (2 * sizeof(float));

    public string? Open()
    {
        if (_problem is not null)
            return _problem;
        if (IsGone())
            return "the sound server or the last device has gone";

        var form = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.Rate };
        _stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &form, null, 0);
        if (_stream == null)
            return SDL_GetError();
        if (!SDL_ResumeAudioStreamDevice(_stream))
        {
            string? problem = SDL_GetError();
            Close();
            return problem;
        }

        (_hasPlayed, _delay) = (true, 0);
        EngineLog.Info($"Sound through {SDL_GetCurrentAudioDriver()}, {SDL_GetAudioDeviceName(SDL_GetAudioStreamDevice(_stream))}");
        return null;
    }

    public bool Play(ReadOnlySpan<float> block)
    {
        fixed (float* samples = block)
            return SDL_PutAudioStreamData(_stream, (nint)samples, block.Length * sizeof(float));
    }

    public void Close()
    {
        SDL_DestroyAudioStream(_stream);
        _stream = null;
    }

    public void Renew()
    {
        // The audio server hangs. SDL waits 30 s for PulseAudio, and each attempt would stop the game for as long.
        if (_delay > MaxDelay)
            return;

        // SDL detects new devices by itself, but not a restarted audio server, or a device that it had given up. On Linux, it may also have
        // chosen ALSA because the audio server was not running yet.
        if (!_hasPlayed && _problem is null && !OperatingSystem.IsLinux())
            return;

        End();
        Begin();
    }

    public void Dispose()
    {
        Close();
        End();
    }

    private void Begin()
    {
        long start = Environment.TickCount64;
        _problem = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO) ? null : SDL_GetError();
        long duration = Environment.TickCount64 - start;
        _delay = duration > SlowStart ? _delay + duration : 0;
    }

    private void End()
    {
        if (_problem is null)
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    private bool IsLookDue()
    {
        if (Environment.TickCount64 < _nextLook)
            return false;

        _nextLook = Environment.TickCount64 + LookInterval;
        return true;
    }

    /// <summary>
    /// Whether our device has gone without an event. An audio server that ends takes all devices with it, and on Windows another
    /// program may take one exclusively. SDL then no longer lists them, but streams go on as if the sound were audible, and new
    /// ones can be opened.
    /// </summary>
    private bool IsGone()
    {
        if (!_hasPlayed)
            return false;

        string? ours = _stream == null ? null : SDL_GetAudioDeviceName(SDL_GetAudioStreamDevice(_stream));
        int count = 0;
        SDL_AudioDeviceID* devices = SDL_GetAudioPlaybackDevices(&count);
        bool isListed = false;
        for (int i = 0; i < count; i++)
            isListed |= ours is null || SDL_GetAudioDeviceName(devices[i]) == ours;
        SDL_free((nint)devices);
        return !isListed;
    }

    /// <summary>
    /// Silences ALSA, which prints eight lines on the terminal at each attempt without a sound card. The log has the problem
    /// once.
    /// </summary>
    private static void SilenceAlsa()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libasound.so.2", out nint alsa) &&
            NativeLibrary.TryGetExport(alsa, "snd_lib_error_set_handler", out nint setHandler))
            ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<void>, int>)setHandler)(&Ignore);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Ignore() { }
}
