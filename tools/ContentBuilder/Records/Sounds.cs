using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Which sounds belong to which engines and guns. The banks are made from <c>content/sounds</c>.</summary>
public static class Sounds
{
    public static SoundEventRef Event(string path) => SoundEventRef.Named(path);

    public static VehicleEngineSndxSoundData Engine(VehicleType type)
    {
        string size = type switch
        {
            VehicleType.LT or VehicleType.Wheels => "light",
            VehicleType.HT or VehicleType.SPG => "heavy",
            _ => "medium"
        };
        return new VehicleEngineSndxSoundData
        {
            Name = $"engine-{size}",
            engineStartEvent = Event($"vehicles/start-{size}"),
            engineRunningEvent = Event($"vehicles/engine-{size}"),
            engineRunningInteriorEvent = Event($"vehicles/engine-{size}-inside"),
            engineRunningAIEvent = Event($"vehicles/engine-{size}-others"),
            surfaceEvent = Event("vehicles/ground"),
            trackEvent = Event("vehicles/tracks"),
            trackAIEvent = Event("vehicles/tracks-others")
        };
    }

    public static BulletSndxSound Gun(float calibre)
    {
        string gun = calibre switch { < 20 => "machine-gun", < 70 => "gun-small", < 110 => "gun-medium", _ => "gun-large" };
        return new BulletSndxSound
        {
            Name = gun,
            exteriorFireEvent = Event($"weapons/{gun}"),
            aiFireEvent = Event($"weapons/{gun}-others"),
            interiorFireEvent = Event($"weapons/{gun}-inside")
        };
    }
}
