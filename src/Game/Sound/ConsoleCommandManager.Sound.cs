namespace Vantrel.Core;

// The command that shows what the sound costs, and how loud it is.
public sealed partial class ConsoleCommandManager
{
    private const float MaxDecibels = 10, SilenceDecibels = -80;

    private static void PrintSndxState()
    {
        AudioService audio = SceneHost.Current.Service<AudioService>();

        // A sine wave at full scale counts as 0 dB.
        float level = audio.Mixer.Loudness * 1.4142135f;
        float decibels = level > 0 ? MathF.Min(20 * MathF.Log10(level), MaxDecibels) : SilenceDecibels;
        GameLog.Info(LogModule.System, $"""
            CPU: dsp = {audio.Mixer.Load * 100:F1}%, studio = {audio.UpdateLoad * 100:F1}%
            MEMORY: cur = {audio.SampleBytes / Megabyte}MB, max = {audio.PeakSampleBytes / Megabyte}MB
            CHANNELS: real = {audio.HeardVoiceCount}, total = {audio.VoiceCount}
            VOLUME: RMS = {decibels:f2}db

            """);
    }
}
