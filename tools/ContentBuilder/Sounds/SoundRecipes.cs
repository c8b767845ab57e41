namespace Vantrel.ContentBuilder;

/// <summary>A voice of a sound event, with its takes still as samples.</summary>
public sealed record Voice(string Name, float[][] Takes, bool Loops = false)
{
    public SoundCurve[] Curves { get; init; } = [];
}

/// <summary>Makes the voices of an event by its kind.</summary>
public static class SoundRecipes
{
    /// <summary>Through steel only the lows are heard, in hertz.</summary>
    private const float InsideLimit = 650;

    public static IEnumerable<Voice> Make(SoundFile file)
    {
        IEnumerable<Voice> voices = file.Kind switch
        {
            "engine" => Engine(file),
            "start" => [Once(file, random => new EngineSounds(random, file.Cylinders).Starting(file.Speeds[0]))],
            "tracks" => [Tracks()],
            "turret" => [new Voice("motor", [new Machinery(new Rand(5)).TurretMotor()], Loops: true)],
            "gun" => [Once(file, random => file.Inside ? new Blows(random).GunInside(file.Calibre) : new Blows(random).Gun(file.Calibre))],
            "ricochet" => [Once(file, random => new Blows(random).Ricochet())],
            "pierced" => [Once(file, random => new Blows(random).Hit(pierced: true))],
            "held" => [Once(file, random => new Blows(random).Hit(pierced: false))],
            "reload" => [Once(file, random => new Blows(random).Reload())],
            _ => throw new ContentProblem(
                $"'{file.Name}' is of the kind '{file.Kind}'. There are engine, start, tracks, turret, gun, ricochet, pierced, held and reload.")
        };

        // Guns have a sound of their own for the inside.
        return file.Inside && file.Kind != "gun" ? voices.Select(Muffled) : voices;
    }

    private static Voice Once(SoundFile file, Func<Rand, float[]> make) =>
        new("take", [.. Enumerable.Range(0, file.Takes).Select(take => make(new Rand((ulong)(7 + take))))]);

    /// <summary>A loop for each engine speed. By "rpm", in percent from idling to full speed, they fade into each other and change their pitch.</summary>
    private static IEnumerable<Voice> Engine(SoundFile file)
    {
        float[] speeds = file.Speeds;
        if (speeds.Length < 2)
            throw new ContentProblem($"'{file.Name}' needs at least two 'speeds': idling and full speed.");
        var engine = new EngineSounds(new Rand(3), file.Cylinders);
        for (int i = 0; i < speeds.Length; i++)
        {
            yield return new Voice($"{speeds[i]:0}", [engine.Running(speeds[i], load: Percent(i) / 110)], Loops: true)
            {
                Curves =
                [
                    new SoundCurve { Parameter = "rpm", Target = SoundTarget.Volume, Points = [.. Fade(i)] },
                    new SoundCurve { Parameter = "rpm", Target = SoundTarget.Pitch, Points = [new(0, speeds[0] / speeds[i]), new(100, speeds[^1] / speeds[i])] }
                ]
            };
        }

        float Percent(int i) => 100 * (speeds[i] - speeds[0]) / (speeds[^1] - speeds[0]);

        // Two loops at half volume sound quieter than one at full, so they cross higher up.
        IEnumerable<Vector2> Fade(int i)
        {
            const float crossing = 0.707f;
            if (i > 0)
            {
                yield return new Vector2(Percent(i - 1), 0);
                yield return new Vector2((Percent(i - 1) + Percent(i)) / 2, crossing);
            }

            yield return new Vector2(Percent(i), 1);
            if (i + 1 < speeds.Length)
            {
                yield return new Vector2((Percent(i) + Percent(i + 1)) / 2, crossing);
                yield return new Vector2(Percent(i + 1), 0);
            }
        }
    }

    /// <summary>By "speed", in percent of the vehicle's own.</summary>
    private static Voice Tracks() => new("tracks", [new Machinery(new Rand(4)).Tracks(linksPerSecond: 34)], Loops: true)
    {
        Curves =
        [
            new SoundCurve { Parameter = "speed", Target = SoundTarget.Volume, Points = [new(0, 0), new(8, 0.45f), new(100, 1)] },
            new SoundCurve { Parameter = "speed", Target = SoundTarget.Pitch, Points = [new(0, 0.35f), new(100, 1.4f)] }
        ]
    };

    private static Voice Muffled(Voice voice)
    {
        static float[] Soft(float[] sound) => Wave.Soften(sound, _ => InsideLimit);
        return voice with { Takes = [.. voice.Takes.Select(take => (voice.Loops ? Wave.Around(take, Soft) : Soft(take)).ToPeak(0.8f))] };
    }
}
