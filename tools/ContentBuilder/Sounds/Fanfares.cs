namespace Vantrel.ContentBuilder;

/// <summary>Brass and a kettledrum, for the end of a battle.</summary>
public static class Fanfares
{
    /// <summary>The C below the middle one, in hertz. Notes are counted from it in semitones.</summary>
    private const float Keynote = 130.81f;
    private const float Seconds = 4.5f;
    private const int Overtones = 12;

    /// <summary>Rises to a bright major chord.</summary>
    public static float[] Victory() => Play(brightness: 0.74f, drumAt: [0, 1.1f],
    [
        new(0, 0.13f, [7, 12]), new(0.18f, 0.13f, [7, 12]), new(0.36f, 0.3f, [0, 12, 16]), new(0.72f, 0.32f, [-5, 14, 19]),
        new(1.1f, 1.9f, [-12, 0, 7, 16, 19, 24])
    ]);

    /// <summary>Sinks slowly to a dark minor chord.</summary>
    public static float[] Defeat() => Play(brightness: 0.6f, drumAt: [0, 1.5f],
    [
        new(0, 0.65f, [-4, 3, 12]), new(0.75f, 0.65f, [-5, 2, 11]), new(1.5f, 1.7f, [-12, 0, 3, 7])
    ]);

    /// <param name="brightness">Loudness of each overtone relative to the one below it, while a note is held.</param>
    /// <param name="drumAt">Times of the drumbeats in seconds.</param>
    private static float[] Play(float brightness, float[] drumAt, Chord[] chords)
    {
        float[] sound = new float[(int)(AudioDsp.Rate * Seconds)];
        foreach (Chord chord in chords)
        {
            foreach (int note in chord.Notes)
                Mix(sound, chord.Start, chord.Length + 0.6f, t => Brass(Keynote * Pow(2, note / 12f), t, chord.Length, brightness) / Sqrt(chord.Notes.Length));
        }

        foreach (float start in drumAt)
            Mix(sound, start, 2.5f, Drum);
        AudioDsp.AddEchoes(sound, (0.083f, 0.25f), (0.149f, 0.2f), (0.263f, 0.15f));
        return sound.RemoveDcOffset().NormalizePeak(0.85f);
    }

    private static void Mix(float[] sound, float start, float seconds, Func<float, float> at)
    {
        int first = (int)(start * AudioDsp.Rate);
        for (int i = 0; i < seconds * AudioDsp.Rate; i++)
            sound[first + i] += at(i / (float)AudioDsp.Rate);
    }

    /// <summary>Two players who are not quite in tune. The harder they blow, the louder the overtones are.</summary>
    private static float Brass(float pitch, float t, float length, float brightness)
    {
        float breath = (1 - Exp(-t / 0.03f)) * (0.8f + 0.2f * Exp(-t / 0.2f)) * Exp(-Max(t - length, 0) / 0.09f);
        float phase = 2 * PI * pitch * t, gain = breath, sum = 0;
        for (int overtone = 1; overtone <= Overtones; overtone++, gain *= brightness * (0.6f + 0.5f * breath))
            sum += gain * (Sin(overtone * phase * 0.999f) + 0.6f * Sin(overtone * phase * 1.002f + overtone));
        return sum / 2;
    }

    /// <summary>A skin rings at about one, one and a half and two times its pitch.</summary>
    private static float Drum(float t)
    {
        float phase = PI * Keynote * t;
        return Sin(phase) * Exp(-t / 0.4f) + 0.6f * Sin(1.5f * phase) * Exp(-t / 0.25f) + 0.4f * Sin(1.98f * phase) * Exp(-t / 0.15f);
    }

    /// <summary>A chord. Times are in seconds, notes in semitones above <see cref="Keynote"/>.</summary>
    private sealed record Chord(float Start, float Length, int[] Notes);
}
