namespace Vantrel.ContentBuilder;

/// <summary>One layer of a sound event, with its takes still as samples.</summary>
public sealed record SoundLayerSource(string Name, float[][] Takes, bool Loops = false)
{
    public SoundCurve[] Curves { get; init; } = [];

    /// <summary>Samples for the right ear, if they differ from the only take.</summary>
    public float[]? Right { get; init; }
}

/// <summary>Makes the layers of an event by its kind.</summary>
public static class SoundRecipes
{
    /// <summary>Cutoff in hertz of the low-pass for sounds that come through steel.</summary>
    private const float InsideLimit = 650;

    public static IEnumerable<SoundLayerSource> Make(SoundFile file)
    {
        IEnumerable<SoundLayerSource> voices = file.Kind switch
        {
            "engine" => Engine(file, bend: 2),
            "start" => [Once(file, random => new EngineSounds(random, file.Cylinders).Starting(file.Speeds[0]))],
            "turbine" => [Following("rpm", new DriveSounds(new Rand(13)).Turbine(), volume: (0.5f, 1), pitch: (0.6f, 1.1f))],
            "turbineStart" => [Once(file, random => new DriveSounds(random).TurbineStarting())],
            "aeroEngine" => ByTurns(file, [.. Engine(file), Following("rpm", new AircraftSounds(new Rand(31)).Propeller(82), volume: (0.2f, 0.9f), pitch: (0.3f, 1))]),
            "jet" => ByTurns(file, Following("rpm", new AircraftSounds(new Rand(32)).Jet(), volume: (0.35f, 1), pitch: (0.65f, 1.05f))),
            "turboshaft" => ByTurns(file, Following("rpm", new AircraftSounds(new Rand(33)).Turboshaft(), volume: (0.4f, 1), pitch: (0.55f, 1))),
            "rotor" => ByTurns(file, Following("rpm", new AircraftSounds(new Rand(34)).Rotor(20), volume: (0.4f, 1), pitch: (0.55f, 1))),
            "tailRotor" => ByTurns(file, Following("rpm", new AircraftSounds(new Rand(35)).Propeller(56), volume: (0.4f, 1), pitch: (0.55f, 1))),
            "wash" => [Following("speed", new DriveSounds(new Rand(14)).Wash(), volume: (0.08f, 1), pitch: (0.7f, 1.25f))],
            "tyres" => [Following("speed", new DriveSounds(new Rand(15)).Tyres(), volume: (0, 1), pitch: (0.5f, 1.5f))],
            "step" => [Once(file, random => new DriveSounds(random).Step())],
            "tracks" => Tracks(),
            "ground" => Ground(),
            "turret" => Turret(),
            "gun" => [Once(file, random => file.Inside ? new OneShotSounds(random).GunInside(file.Calibre) : new OneShotSounds(random).Gun(file.Calibre))],
            "shot" => [Once(file, random => new SmallArms(random).Shot(file.Powder))],
            "magazine" => [Once(file, random => new SmallArms(random).Reload(file.Seconds))],
            "rustle" => [Once(file, random => new SmallArms(random).Rustle())],
            "bolt" => [Once(file, random => new SmallArms(random).Bolt())],
            "explosion" => [Once(file, random => new OneShotSounds(random).Explosion(file.Calibre))],
            "dig" => [Once(file, random => new OneShotSounds(random).Dig(file.Calibre))],
            "splash" => [Once(file, random => new OneShotSounds(random).Splash())],
            "fire" => [new SoundLayerSource("fire", [new Machinery(new Rand(12)).Fire()], Loops: true)],
            "launch" => [Once(file, random => new RocketSounds(random).Launch())],
            "rocketMotor" => [new SoundLayerSource("motor", [new RocketSounds(new Rand(21)).Motor()], Loops: true)],
            "flameThrower" => [new SoundLayerSource("flame", [new RocketSounds(new Rand(22)).Flame()], Loops: true)],
            "beam" => [new SoundLayerSource("beam", [new RocketSounds(new Rand(23)).Beam()], Loops: true)],
            "ricochet" => [Once(file, random => new OneShotSounds(random).Ricochet())],
            "pierced" => [Once(file, random => new OneShotSounds(random).Pierced()) with { Curves = [Curve("hit_size", SoundTarget.Volume, (0, 0.8f), (0.3f, 1))] }],
            "held" => [Once(file, random => new OneShotSounds(random).Held())],
            "tick" => [Once(file, random => new OneShotSounds(random).Tick())],
            "knockOut" => [Once(file, random => new OneShotSounds(random).KnockOut())],
            "hiss" => [Once(file, random => new OneShotSounds(random).Hiss())],
            "reload" => [Once(file, random => new OneShotSounds(random).Reload())],
            "hall" => [new SoundLayerSource("air", [new Machinery(new Rand(6)).Hall()], Loops: true) { Right = new Machinery(new Rand(7)).Hall() }],
            "rain" => Rain(),
            "wind" => Wind(),
            "countryside" => Countryside(),
            "thunder" => [Once(file, random => new WeatherSounds(random).Thunder())],
            "click" => [Once(file, random => new OneShotSounds(random).Click())],
            "victory" => [Once(file, _ => Fanfares.Victory())],
            "defeat" => [Once(file, _ => Fanfares.Defeat())],
            _ => throw new ContentException(
                $"'{file.Name}' is of the kind '{file.Kind}'. There are " +
                "aeroEngine, jet, turboshaft, rotor, tailRotor, turbine, turbineStart, wash, tyres, step, shot, magazine, rustle, bolt, " +
                "engine, start, tracks, ground, turret, gun, explosion, dig, splash, fire, ricochet, pierced, held, tick, knockOut, hiss, reload, hall, click, " +
                "launch, rocketMotor, flameThrower, beam, rain, wind, countryside, thunder, victory and defeat.")
        };

        // Guns are not muffled, since they have a sound of their own for the inside.
        return file.Inside && file.Kind != "gun" ? voices.Select(Muffled) : voices;
    }

    private static SoundLayerSource Once(SoundFile file, Func<Rand, float[]> make) =>
        new("take", [.. Enumerable.Range(0, file.Takes).Select(take => make(new Rand((ulong)(7 + take))).FadeOut())]);

    /// <summary>A loop that grows louder and higher as a parameter goes from 0 to 100.</summary>
    private static SoundLayerSource Following(string parameter, float[] loop, (float Low, float High) volume, (float Low, float High) pitch) => new("running", [loop], Loops: true)
    {
        Curves = [Curve(parameter, SoundTarget.Volume, (0, volume.Low), (100, volume.High)), Curve(parameter, SoundTarget.Pitch, (0, pitch.Low), (100, pitch.High))]
    };

    /// <summary>
    /// Makes layers follow the parameter "rpm", which aircraft report as it is, not in percent. Below idling, the sound winds down to silence.
    /// </summary>
    private static IEnumerable<SoundLayerSource> ByTurns(SoundFile file, params SoundLayerSource[] voices)
    {
        if (file.Speeds is not [float idle, .., float full])
            throw new ContentException($"'{file.Name}' needs at least two 'speeds': idling and full speed.");
        return voices.Select(voice => voice with
        {
            Curves =
            [
                .. voice.Curves.Select(curve => Curve("rpm", curve.Target, [.. curve.Points.Select(point => (float.Lerp(idle, full, point.X / 100), point.Y))])),
                Curve("rpm", SoundTarget.Volume, (idle / 10, 0), (idle, 1)),
                Curve("rpm", SoundTarget.Pitch, (0, 0.4f), (idle, 1))
            ]
        });
    }

    /// <summary>
    /// A loop for each engine speed. The parameter "rpm", in percent from idling to full speed, crossfades them and changes their pitch.
    /// </summary>
    /// <param name="bend">
    /// With 2 the pitch rises late. A gearbox keeps an engine near its full speed, and there the player should hear the gears.
    /// </param>
    private static IEnumerable<SoundLayerSource> Engine(SoundFile file, float bend = 1)
    {
        float[] speeds = file.Speeds;
        if (speeds.Length < 2)
            throw new ContentException($"'{file.Name}' needs at least two 'speeds': idling and full speed.");
        var engine = new EngineSounds(new Rand(3), file.Cylinders);
        for (int i = 0; i < speeds.Length; i++)
        {
            yield return new SoundLayerSource($"{speeds[i]:0}", [engine.Running((int)speeds[i], load: Share(i) / 1.1f)], Loops: true)
            {
                Curves =
                [
                    new SoundCurve { Parameter = "rpm", Target = SoundTarget.Volume, Points = [.. Fade(i)] },
                    Curve("rpm", SoundTarget.Volume, (0, 0.55f), (100, 1)),
                    Curve("rpm", SoundTarget.Pitch, [.. Enumerable.Range(0, 11).Select(step => (10f * step, float.Lerp(speeds[0], speeds[^1], Pow(step / 10f, bend)) / speeds[i]))])
                ]
            };
        }

        float Share(int i) => (speeds[i] - speeds[0]) / (speeds[^1] - speeds[0]);
        float Percent(int i) => 100 * Pow(Share(i), 1 / bend);

        // Not an equal-power crossfade: two loops fire in step, so their amplitudes add up, except for their noise.
        IEnumerable<Vector2> Fade(int i)
        {
            const float crossing = 0.6f;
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

    /// <summary>
    /// Track sounds follow "speed", in percent of the vehicle's top speed. Tracks are also heard when the vehicle turns on the spot.
    /// </summary>
    private static IEnumerable<SoundLayerSource> Tracks()
    {
        float[] links = new Machinery(new Rand(4)).Tracks(linksPerSecond: 34);
        yield return new SoundLayerSource("running", [links], Loops: true)
        {
            Curves =
            [
                Curve("speed", SoundTarget.Volume, (0, 0), (8, 0.45f), (100, 1)),
                Curve("speed", SoundTarget.Pitch, (0, 0.35f), (100, 1.4f))
            ]
        };
        yield return new SoundLayerSource("turning", [new Machinery(new Rand(8)).Tracks(linksPerSecond: 12)], Loops: true)
        {
            Curves = [Curve("turn", SoundTarget.Volume, (-1, 0.5f), (-0.1f, 0), (0.1f, 0), (1, 0.5f)), Curve("speed", SoundTarget.Volume, (0, 1), (25, 0))]
        };
    }

    /// <summary>Earth, snow and water under the vehicle, by "speed". "material" selects among them: 3 is snow, and water lies below 0.</summary>
    private static IEnumerable<SoundLayerSource> Ground()
    {
        yield return Under("earth", new Machinery(new Rand(9)).Ground(grains: 300, pitch: 1500, dullness: 0.7f), (-1, 0), (0, 1), (2, 1), (3, 0), (4, 1));
        yield return Under("snow", new Machinery(new Rand(10)).Ground(grains: 900, pitch: 2600, dullness: 0.35f), (2, 0), (3, 1), (4, 0));
        yield return Under("water", new Machinery(new Rand(11)).Ground(grains: 140, pitch: 700, dullness: 0.5f), (-1, 1), (0, 0));

        static SoundLayerSource Under(string name, float[] sound, params (float, float)[] materials) => new(name, [sound], Loops: true)
        {
            Curves =
            [
                Curve("material", SoundTarget.Volume, materials),
                Curve("speed", SoundTarget.Volume, (0, 0), (100, 1)),
                Curve("speed", SoundTarget.Pitch, (0, 0.6f), (100, 1.2f))
            ]
        };
    }

    /// <summary>The sound follows the speed of turret and gun, in degrees a second. It is quieter if they turn by hand.</summary>
    private static IEnumerable<SoundLayerSource> Turret()
    {
        float[] motor = new Machinery(new Rand(5)).TurretMotor();
        yield return new SoundLayerSource("turning", [motor], Loops: true)
        {
            Curves = [Curve("velH", SoundTarget.Volume, (0.3f, 0), (3, 0.7f), (25, 1)), Curve("velH", SoundTarget.Pitch, (0, 0.6f), (25, 1.25f)), ByHand()]
        };
        yield return new SoundLayerSource("lifting", [motor], Loops: true)
        {
            Curves = [Curve("velV", SoundTarget.Volume, (0.3f, 0), (3, 0.4f), (10, 0.6f)), Curve("velV", SoundTarget.Pitch, (0, 1.1f), (10, 1.6f)), ByHand()]
        };

        static SoundCurve ByHand() => Curve("no_power", SoundTarget.Volume, (0, 1), (1, 0.35f));
    }

    private static SoundLayerSource[] Rain() =>
    [
        WeatherSounds.Bed("light", static sounds => sounds.Rain(90, roar: 0.15f), Curve("weather_rain", SoundTarget.Volume, (0, 0), (0.35f, 0.48f), (1, 0.3f))),
        WeatherSounds.Bed("heavy", static sounds => sounds.Rain(900, roar: 0.9f), Curve("weather_rain", SoundTarget.Volume, (0.3f, 0), (1, 0.58f)))
    ];

    private static SoundLayerSource[] Wind() =>
    [
        WeatherSounds.Bed("breeze", static sounds => sounds.Wind(howl: 0.05f, seconds: 17), Curve("weather_wind", SoundTarget.Volume, (0, 0), (0.5f, 0.55f))),
        WeatherSounds.Bed("gale", static sounds => sounds.Wind(howl: 0.6f, seconds: 11),
            Curve("weather_wind", SoundTarget.Volume, (0.35f, 0), (1, 1)), Curve("weather_wind", SoundTarget.Pitch, (0.35f, 0.8f), (1, 1.15f)))
    ];

    /// <summary>Birds by day, crickets by night. Both fall silent in rain, snow and strong wind.</summary>
    private static SoundLayerSource[] Countryside()
    {
        SoundCurve[] calm = [Curve("weather_rain", SoundTarget.Volume, (0, 1), (0.4f, 0)),
            Curve("weather_snow", SoundTarget.Volume, (0, 1), (0.1f, 0)), Curve("weather_wind", SoundTarget.Volume, (0.35f, 1), (0.65f, 0))];
        return
        [
            WeatherSounds.Bed("day", static sounds => sounds.Birds(), [Curve("sky_daylight", SoundTarget.Volume, (0.3f, 0), (1, 1)), .. calm]),
            WeatherSounds.Bed("night", static sounds => sounds.Crickets(), [Curve("sky_daylight", SoundTarget.Volume, (0, 1), (0.7f, 0)), .. calm])
        ];
    }

    private static SoundCurve Curve(string parameter, SoundTarget target, params (float Value, float Factor)[] points) =>
        new() { Parameter = parameter, Target = target, Points = [.. points.Select(static point => new Vector2(point.Value, point.Factor))] };

    private static SoundLayerSource Muffled(SoundLayerSource voice)
    {
        static float[] Soft(float[] sound) => AudioDsp.LowPass(sound, _ => InsideLimit);
        return voice with { Takes = [.. voice.Takes.Select(take => (voice.Loops ? AudioDsp.FilterLoop(take, Soft) : Soft(take)).NormalizePeak(0.8f))] };
    }
}
