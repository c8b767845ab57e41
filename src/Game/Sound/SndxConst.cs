namespace Vantrel.Core;

/// <summary>Parameters of sound events. The events' curves refer to these names.</summary>
public static class SndxParameterConst
{
    /// <summary>Engine speed: from 0 at idle to 100 at full speed, but for aircraft in rpm.</summary>
    public const string RPM = "rpm";

    /// <summary>Speed of the vehicle, in percent of its own top speed.</summary>
    public const string SPEED = "speed";

    /// <summary>Steering, -1 to 1.</summary>
    public const string TURN = "turn";

    /// <summary>The ground, as in <see cref="eSurfaceMaterial"/>.</summary>
    public const string MATERIAL = "material";

    /// <summary>1 while the gun fires.</summary>
    public const string ON_SHOT = "on_shot";

    /// <summary>1 for a hand-driven turret.</summary>
    public const string NO_POWER = "no_power";

    /// <summary>Speed of turret and gun in degrees per second, scaled and limited for their sound.</summary>
    public const string VEL_H = "velH";
    public const string VEL_V = "velV";

    /// <summary>The damage of a hit as a share of all hit points.</summary>
    public const string HIT_SIZE = "hit_size";
}

/// <summary>Groups of sounds whose volume the player sets.</summary>
public static class SndxVCAConst
{
    public const string MASTER = AudioService.Master;
    public const string VOICES = "vca:/Voices";
    public const string WEAPONS = "vca:/Weapons";
    public const string ENGINES = "vca:/Engines";
    public const string PLAYERS = "vca:/Players";
    public const string BACKGROUNDS = "vca:/Backgrounds";

    public static IReadOnlyList<string> All { get; } = [MASTER, VOICES, WEAPONS, ENGINES, PLAYERS, BACKGROUNDS];

    /// <summary>Groups that pause while the battle stands still. Wind, rain and the present line of speech go on.</summary>
    public static IReadOnlyList<string> RestWithTime { get; } = [WEAPONS, ENGINES, PLAYERS];
}
