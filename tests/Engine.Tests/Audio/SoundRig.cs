/*
 * Runs a scene frame by frame under a stepped clock, with an AudioService whose output is a
 * recorder, and makes the sounds to play in it. The constructor loads the events as the bank named
 * test, so a test can start them by their Guid at once. Tone builds on Once and Once on Wav, which
 * writes a complete WAV file in memory, so the sounds pass through the file reader as well.
 */
using System.Buffers.Binary;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>A scene that plays sounds, and records them.</summary>
public sealed class SoundRig : IDisposable
{
    public const float FrameTime = 0.02f;

    private readonly SceneHost _host = new(new StepClock());

    public SoundRig(params SoundEvent[] events)
    {
        Audio = _host.Service<AudioService>();
        Audio.Output = Recorder = new SoundRecorder();
        Audio.AddBus("vca:/Engines");
        var bank = new SoundBank { Name = "test", Events = [.. events] };
        Task loading = Audio.LoadBankAsync("test", bank);
        // Loading goes on while frames run, so the frames are stepped here instead of blocking on
        // the task. What was recorded meanwhile is cleared, and a test starts with an empty
        // recorder.
        while (!loading.IsCompleted)
            Run(FrameTime);
        Recorder.Clear();
    }

    public AudioService Audio { get; }
    public SoundRecorder Recorder { get; }

    /// <summary>Lets time pass and returns the recorded sound.</summary>
    /// <param name="seconds">Seconds of game time.</param>
    /// <param name="everyFrame">Called before each frame.</param>
    public IReadOnlyList<float> Run(float seconds, Action? everyFrame = null)
    {
        int before = Recorder.Samples.Count;
        // Rounding keeps a quotient such as 4.9999 from losing a frame: 0.1 seconds are 5 frames.
        // Less than half a frame runs none.
        for (int frames = (int)MathF.Round(seconds / FrameTime); frames > 0; frames--)
        {
            everyFrame?.Invoke();
            Step();
        }

        // Only what this call has added is returned, with both ears still interleaved.
        return [.. Recorder.Samples.Skip(before)];
    }

    public void Step() => _host.StepFrame(FrameTime);

    public SoundInstance Start(string guid, Action<SoundInstance>? set = null)
    {
        SoundInstance sound = Audio.Create(guid);
        // Runs before Start, so that a position or parameter counts from the first sample on.
        set?.Invoke(sound);
        sound.Start();
        return sound;
    }

    public void Dispose() => _host.Dispose();

    /// <summary>A loop of one tone at half of the maximum amplitude, without a position. The caller can change its settings.</summary>
    public static SoundEvent Tone(string guid, float frequency, Action<SoundEvent>? set = null)
    {
        // Whole waves, so that the loop has no seam.
        SoundEvent sound = Once(guid, 1, t => 0.5f * MathF.Sin(2 * MathF.PI * frequency * t));
        // The loop lasts one second, so only a whole number of hertz gives whole waves.
        sound.Layers[0].Loops = true;
        set?.Invoke(sound);
        return sound;
    }

    /// <summary>A sound without a position that plays once.</summary>
    public static SoundEvent Once(string guid, float seconds, Func<float, float> wave) =>
        new() { Guid = guid, FarDistance = 0, Layers = [new SoundLayer { Samples = [Wav(wave, seconds)] }] };

    /// <summary>
    /// The wave must stay between -1 and 1 to fit 16 bits. The file is a 44-byte header and two
    /// bytes for each value: 0.1 seconds in stereo are 9600 values and 19244 bytes.
    /// </summary>
    public static FileAsset Wav(Func<float, float> wave, float seconds, int channels = 1)
    {
        int count = (int)(seconds * Mixer.Rate) * channels;
        byte[] file = new byte[44 + 2 * count];
        "RIFF"u8.CopyTo(file);
        "WAVEfmt "u8.CopyTo(file.AsSpan(8));
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(4), file.Length - 8);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(16), 16);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(20), 1);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(22), (short)channels);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(24), Mixer.Rate);
        BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(34), 16);
        "data"u8.CopyTo(file.AsSpan(36));
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(40), 2 * count);
        // The integer division gives the channels of one frame the same time, so they carry the
        // same value.
        for (int i = 0; i < count; i++)
            BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(44 + 2 * i), (short)(32767 * wave((float)(i / channels) / Mixer.Rate)));
        return new FileAsset(file) { Name = "wave" };
    }
}
