/*
 * Builds the text that describes one module, one fact per line. Facts yields pairs of a
 * localisation key and a value, first from the module itself and then, through FactsOf, from the
 * vehicle systems that its state lists. GetModuleInfo translates the keys and joins the lines.
 */
namespace Vantrel.Core;

/// <summary>Describes a module, and the guns, turrets and tracks that depend on it.</summary>
public static class ModuleInfoText
{
    /// <summary>
    /// A fact with an empty value, such as "ReadyRack", is a plain statement: only its label shows.
    /// </summary>
    public static string GetModuleInfo(InternalModule module) =>
        string.Join('\n', Facts(module).Select(static fact => $"{LocalizationManager.Get(fact.Key)} {fact.Value}"));

    private static IEnumerable<(string Key, string Value)> Facts(InternalModule module)
    {
        // Comes before the check of the state, so a module without a Component still gets its
        // armour line.
        if (module.internalArmor > 0)
            yield return ("moduleArmor", ShellTexts.WithUnit(module.internalArmor, "mm"));
        if (module.Component is not { } state)
            yield break;

        yield return Figure("moduleHitPoint", state.CurrentHitPoint);
        if (module._isAmmoShell)
        {
            if (module.moduleSortPriority > 0)
                yield return Figure("Priority", module.moduleSortPriority);
            // Current and total rounds: 12 left of 30 gives "12/30".
            yield return ("AmmoCount", $"{state.CurAmmoCount}/{state.TotalAmmoCount}");
            yield return (module.ammoShellDestroyedBuffType == EAmmoShellBuffType.NoneExplosionBuff ? "AmmoNonExplosion" : "AmmoExplosion", "");
            if (module.isReadyRack)
            {
                yield return ("ReadyRack", "");
                yield return Figure("ReadyRackReloadTime", module.GetReadyRackReloadTime());
            }
        }

        if (module._isOilTank)
            yield return (module.isOilCatchFire ? "OilCatchFire" : "OilNonCatchFire", "");

        // One module can serve several systems, and the facts of each are added in the order of
        // the list.
        foreach ((string, string) fact in state.ControlledVehicleModule.SelectMany(system => FactsOf(system, module)))
            yield return fact;
    }

    /// <summary>
    /// Ammunition racks skip the gun's AmmoCount, since Facts has already given their own count
    /// under that key. Null and other kinds of system add nothing.
    /// </summary>
    private static (string, string)[] FactsOf(IVehicleModule? system, InternalModule module) => system switch
    {
        TankFire { tankFireParam: { } gun } when !module._isAmmoShell => [Figure("AmmoCount", gun.AmmoCount)],
        TurretController turret =>
        [
            Figure("maxTurretAngle", turret.turretParams.maxTurretAngle),
            Figure("UpMaxDegree", turret.turretParams.UpMaxDegree),
            Figure("DownMaxDegree", turret.turretParams.DownMaxDegree),
            Figure("turretDegreesPerSecond", turret.GetTurretDegreesPerSecond()),
            Figure("gunDegreesPerSecond", turret.GetGunDegreesPerSecond())
        ],
        TrackController { TrackParam: var drive } =>
            [Figure("MaxSpeed", drive.maxSpeed), Figure("MinSpeed", drive.minSpeed), Figure("AngularVelocity", drive.maxAngularVelocity)],
        _ => []
    };

    private static (string, string) Figure(string key, float value) => (key, ShellTexts.Number(value));
}
