using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>The available flags. That of the player's region comes first, if there is one.</summary>
public sealed class FlagManager : IManager<FlagManager>
{
    private readonly List<Flag> _flags = [];
    private readonly Dictionary<string, Flag> _guidMap = [];
    private readonly Dictionary<string, Flag> _isoMap = [];

    public List<Flag> GetFlags() => _flags;

    public bool TryGetFlagFromGuid(string? guid, [NotNullWhen(true)] out Flag? flag) => _guidMap.TryGetValue(guid ?? "", out flag);

    /// <summary>Finds a flag by its code in lower case, as in "de".</summary>
    public bool TryGetFlagFromIso(string? iso, [NotNullWhen(true)] out Flag? flag) => _isoMap.TryGetValue(iso ?? "", out flag);

    /// <summary>
    /// Players show their chosen flag in its present form. Bots, and players without a flag, show the flag of their vehicle's nation and
    /// time.
    /// </summary>
    public Texture? GetBattleIcon(string chosenGuid, VehicleInfo? vehicle, bool isBot) =>
        !isBot && TryGetFlagFromGuid(chosenGuid, out Flag? chosen) ? chosen.GetIconFromYear(0) : vehicle?.GetFlagIcon();

    /// <summary>The region set in the player's system; empty if unknown.</summary>
    public string GetClientIso() => SceneHost.Current.Service<DisplayService>().Display.Locale.Region.ToLowerInvariant();

    protected override void OnFirstFrame()
    {
        if (GameDataManager.isSupervisedVersion)
            return;

        foreach (Flag flag in GameRoot.GlobalCoreConfig.flags)
        {
            if (!_guidMap.TryAdd(flag.guid, flag))
                continue;

            _flags.Add(flag);
            _isoMap[flag.flagName] = flag;
        }

        string home = GetClientIso();
        int own = _flags.FindIndex(flag => flag.flagName == home);
        if (own > 0)
            (_flags[0], _flags[own]) = (_flags[own], _flags[0]);
    }
}
