using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Which sounds belong to which engines and guns. The banks are made from <c>content/sounds</c>.</summary>
public static class Sounds
{
    public static SoundEventRef Event(string path) => new(SoundBankJob.IdOf(path).ToString());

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
            engineRunningAIEvent = Event($"vehicles/engine-{size}"),
            trackEvent = Event("vehicles/tracks"),
            trackAIEvent = Event("vehicles/tracks")
        };
    }

    public static BulletSndxSound Gun(float calibre)
    {
        string size = calibre switch { < 70 => "small", < 110 => "medium", _ => "large" };
        return new BulletSndxSound
        {
            Name = $"gun-{size}",
            exteriorFireEvent = Event($"weapons/gun-{size}"),
            aiFireEvent = Event($"weapons/gun-{size}"),
            interiorFireEvent = Event($"weapons/gun-{size}-inside")
        };
    }
}
