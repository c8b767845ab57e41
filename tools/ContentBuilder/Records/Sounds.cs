/*
 * Chooses sound events by building their paths from a word for the size or kind of the source. A
 * suffix tells the listener's place: "-inside" for the crew, "-others" for the AI events, and none
 * for the plain one. A new word here therefore needs a sound under each path built from it.
 * Methods share no state and return a new record per call, which the vehicle records then attach
 * to drives and guns.
 */
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Which sounds belong to which engines and guns. The banks are made from <c>content/sounds</c>.</summary>
public static class Sounds
{
    public static SoundEventRef Event(string path) => SoundEventRef.Named(path);

    /// <param name="gear">What else is heard as the vehicle drives: tracks, tyres, or null for nothing.</param>
    public static VehicleEngineSndxSoundData Engine(VehicleType type, bool isTurbine = false, string? gear = "tracks")
    {
        // The turbine test comes first, so a light tank with a turbine sounds like "turbine", not
        // "light". Medium tanks, tank destroyers and main battle tanks fall through to "medium".
        string size = type switch
        {
            _ when isTurbine => "turbine",
            VehicleType.LT or VehicleType.Wheels => "light",
            VehicleType.HT or VehicleType.SPG => "heavy",
            _ => "medium"
        };
        // Gear changes only the ground and track events, not the name: a heavy vehicle on tyres is
        // "engine-heavy" with vehicles/tyres and vehicles/tyres-others. Null gear silences the
        // ground as well.
        return new VehicleEngineSndxSoundData
        {
            Name = $"engine-{size}",
            engineStartEvent = Event($"vehicles/start-{size}"),
            engineRunningEvent = Event($"vehicles/engine-{size}"),
            engineRunningInteriorEvent = Event($"vehicles/engine-{size}-inside"),
            engineRunningAIEvent = Event($"vehicles/engine-{size}-others"),
            surfaceEvent = gear is null ? default : Event("vehicles/ground"),
            trackEvent = gear is null ? default : Event($"vehicles/{gear}"),
            trackAIEvent = gear is null ? default : Event($"vehicles/{gear}-others")
        };
    }

    /// <summary>An amphibious tank keeps its own engine, and only adds the sound of the water.</summary>
    public static VehicleEngineSndxSoundData Propellers(bool isBoat) => new()
    {
        Name = "afloat",
        engineType = EEngineType.Naval,
        engineRunningEvent = isBoat ? Event("vehicles/engine-boat") : default,
        engineRunningInteriorEvent = isBoat ? Event("vehicles/engine-boat") : default,
        engineRunningAIEvent = isBoat ? Event("vehicles/engine-boat-others") : default,
        trackEvent = Event("vehicles/wash"),
        trackAIEvent = Event("vehicles/wash-others")
    };

    /// <param name="engine">piston, jet, turboshaft, rotor or tail-rotor.</param>
    public static FlightSndxSoundData Aircraft(string engine) => new()
    {
        Name = $"aircraft-{engine}",
        runningEvent = Event($"aircraft/{engine}"),
        runningInteriorEvent = Event($"aircraft/{engine}-inside"),
        runningAIEvent = Event($"aircraft/{engine}-others")
    };

    /// <param name="weapon">machine-gun, cannon, rocket or release.</param>
    public static BulletSndxSound AircraftWeapon(string weapon) => new()
    {
        Name = $"aircraft-{weapon}",
        exteriorFireEvent = Event($"aircraft/{weapon}"),
        aiFireEvent = Event($"aircraft/{weapon}-others"),
        interiorFireEvent = Event($"aircraft/{weapon}-inside")
    };

    /// <summary>
    /// Calibre alone picks the sound, so guns of one band share a name and its three events.
    /// </summary>
    public static BulletSndxSound Gun(float calibre)
    {
        // The first match wins and the upper bounds are exclusive: 20 is already an autocannon, 45
        // a small gun and 110 a large one.
        string gun = calibre switch { < 20 => "machine-gun", < 45 => "autocannon", < 70 => "gun-small", < 110 => "gun-medium", _ => "gun-large" };
        return new BulletSndxSound
        {
            Name = gun,
            exteriorFireEvent = Event($"weapons/{gun}"),
            aiFireEvent = Event($"weapons/{gun}-others"),
            interiorFireEvent = Event($"weapons/{gun}-inside")
        };
    }
}
