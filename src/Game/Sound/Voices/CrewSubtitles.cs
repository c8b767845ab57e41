using static Vantrel.Core.CrewVoiceManager;

namespace Vantrel.Core;

/// <summary>Subtitles of the crew's lines, in the player's language.</summary>
public static class CrewSubtitles
{
    private static readonly string[] Roles = ["Commander", "Driver", "Gunner", "Radioer", "Reloader"];
    private static readonly string[] Modules = ["Engine", "Transmission", "Traversing", "Elevator", "Sighting", "Barrel", "Breech"];

    private static readonly string[] Shells =
        ["APFSDS", "APDS", "APFSDS", "AP", "APHE", "APHEBC", "APC", "APCBC", "APBC", "APCR", "AC", "HEAT", "HEAT_FS", "HE", "HESH", "ROCKET", "Smoke", "MG", "NUCLEAR", "TORPEDO"];

    /// <summary>Distances in metres. The parameter of a line is an index into this list.</summary>
    private static readonly int[] Distances = [25, .. Enumerable.Range(1, 20).Select(static step => step * 50), 1500, 2000, 2500, 3000, 4000, 5000, 7500, 10000];

    /// <summary>For each type of line, a text for each valid parameter value; null for invalid ones.</summary>
    private static readonly Dictionary<CrewVoiceType, Text?[]> Texts = Enum.GetValues<CrewVoiceType>().ToDictionary(static type => type, TextsOf);

    /// <summary>All valid parameter values of a line; only 0 for a line without a parameter.</summary>
    public static IEnumerable<int> ValuesOf(CrewVoiceType type) => Enumerable.Range(0, Texts[type].Length).Where(value => Texts[type][value] is not null);

    /// <summary>The subtitle of a line; empty for an invalid value.</summary>
    public static string Of(CrewVoiceType type, int value) => Texts[type].ElementAtOrDefault(value) is { } text
        ? LocalizationManager.Get($"Crew{text.Key}").Replace("{0}", LocalizationManager.Get(text.Subject))
        : "";

    private static Text?[] TextsOf(CrewVoiceType type) => type switch
    {
        CrewVoiceType.StartBattle => Each("StartOnLand", "StartInAir", "StartAtSea", "StartOnFoot"),
        CrewVoiceType.TacticalCommand => About("Order", Enum.GetNames<EClientTacticAction>()),
        CrewVoiceType.TargetDistance => About("Range", [.. Distances.Select(static metres => $"{metres}")]),
        CrewVoiceType.VehicleHit => Each("HitFront", "HitRear", "HitLeft", "HitRight"),
        CrewVoiceType.CrewKilled => About("Down", Roles),
        CrewVoiceType.CrewTakenOver => About("Replaced", Roles),
        CrewVoiceType.ModuleDamage => About("Damaged", Modules),
        CrewVoiceType.ModuleRepair => About("Repaired", Modules),
        CrewVoiceType.AmmoSelect => About("Load", Shells),
        CrewVoiceType.Hatch => Each("HatchOpen", "HatchClosed"),
        CrewVoiceType.Stabilizer => Switch("Stabilizer"),
        CrewVoiceType.VehicleFire => Each("Fire", "FireOut"),
        CrewVoiceType.Radar => [.. Switch("CrewRadar"), .. Each("Locked", "LockLost", "RadarWarning", "Chaff")],
        CrewVoiceType.Aps => new Text?[] { null, null, new("Intercepted", null), new("InterceptFailed", null) },
        CrewVoiceType.TargetState => Each("Locked", "LockReleased", "LockFailed"),
        CrewVoiceType.TurretState => Each("TurretLocked", "TurretFree"),
        CrewVoiceType.ReadyRackState => Switch("CrewReadyRack"),
        CrewVoiceType.BeamState => Switch("CrewLights"),
        CrewVoiceType.ThermalState => Switch("ThermalVision"),
        CrewVoiceType.ViewState => Each("Binoculars", "OnSight"),
        _ => Each(type.ToString())
    };

    private static Text[] Each(params string[] keys) => [.. keys.Select(static key => new Text(key, null))];
    private static Text[] About(string key, string[] subjects) => [.. subjects.Select(subject => new Text(key, subject))];
    private static Text[] Switch(string subject) => [new("On", subject), new("Off", subject)];

    /// <summary>Text keys; the first without the prefix "Crew".</summary>
    private sealed record Text(string Key, string? Subject);
}
