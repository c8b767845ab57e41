/*
 * Console commands that list the buffs and modules of the player's vehicle, destroy its modules or
 * lower its hit points, and a routine that test-loads the drivable vehicles. AddVehicleCommands
 * binds command names to the private handlers. Most handlers reach the vehicle through Player or
 * Modules, which throw with a readable message when there is none.
 */
namespace Vantrel.Core;

// Commands that inspect or damage units.
public sealed partial class ConsoleCommandManager
{
    private static BaseInitSystem Player => BaseInitSystem.MainPlayer ?? throw new InvalidOperationException("You have no vehicle.");

    private static List<InternalModule> Modules => Player.ModuleManager?.InternalModules ?? throw new InvalidOperationException("Your vehicle has no modules.");

    private static void AddVehicleCommands()
    {
        GameLog.AddCommand(CommandScope.Everywhere, "DebugBuff", "输出当前 Buff", DebugBuff);
        GameLog.AddCommand(CommandScope.Everywhere, "LM", "输出当前模块状态", DebugPlayerAllModules);
        GameLog.AddCommand("DM", "模拟破坏模块 输入序号", DebugDestroyPlayerModule);
        GameLog.AddCommand("RandomDm", "随机破坏 N 个模块", DebugDestroyNPlayerModule);
        GameLog.AddCommand("DMHp", "扣 N 血", DamageHp);
    }

    /// <summary>Assembles the drivable vehicles, one after the other. The log shows which ones fail.</summary>
    private async Task AsyncValidateVehicle()
    {
        foreach (VehicleInfo vehicle in VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false))
        {
            // Stop if a game mode has started meanwhile.
            if (!GameDataManager.Allows(CommandScope.NoGameMode))
                return;

            GameLog.Info(LogModule.Resource, "Start validating " + vehicle.GetVehicleName());
            // No unit was created, so the log keeps a start line without a completion line, which
            // marks the vehicle as failed.
            if (CreateVehicleUtility.CreateLocalBot(vehicle, Vector3.Zero, Quaternion.Identity, TeamManager.Team.none, isKeepWreckage: false, isIdle: true) is not { } unit)
                continue;

            // Waiting for IsGone as well keeps a unit that disappears during loading from stalling
            // the whole run.
            await Frame.Until(() => unit.IsLoaded || unit.IsGone, Object.Token);
            if (unit.IsGone)
                continue;

            GameLog.Info(LogModule.Resource, "Complete validating " + vehicle.GetVehicleName());
            // Kills the test unit before the loop goes on to the next vehicle.
            unit.basePawn?.OnDeadActionCalled(EDeadActionType.Normal);
        }
    }

    private static void DebugBuff()
    {
        foreach (IBuffCaster buff in Player.GetBuffContainer()?.GetAllBuffs() ?? [])
        {
            string value = buff.IsZeroBuff ? "ZeroBuff" : $"{buff.CoffValue} IsMultipleCoff: {buff.IsMultipleCoff}";
            GameLog.Info(LogModule.System, $"Buff: {buff.GetBuffDisplayName()} Coff Value: {value}");
        }
    }

    /// <summary>
    /// Reads MainPlayer directly instead of Player, so without a vehicle it prints nothing rather
    /// than throwing.
    /// </summary>
    private static void DebugPlayerAllModules()
    {
        foreach (InternalModule module in BaseInitSystem.MainPlayer?.ModuleManager?.InternalModules ?? [])
            GameLog.Info(LogModule.System, $"{module.GetIndex()} {module.GetDisplayName()} {module.Component?.GetModuleState()}");
    }

    /// <summary>
    /// The argument is a zero-based position in the module list; one outside the list throws.
    /// </summary>
    private static void DebugDestroyPlayerModule(int moduleIndex) => Destroy(Modules[moduleIndex]);

    private static void DebugDestroyNPlayerModule(int moduleCount, bool isCrew)
    {
        // FindAll returns a new list, so removing chosen modules below leaves the vehicle's own
        // list intact and keeps one module from being drawn twice.
        List<InternalModule> candidates = Modules.FindAll(module => module.IsCrew == isCrew);
        for (int i = 0; i < moduleCount; i++)
        {
            InternalModule chosen = Rand.Game.Pick(candidates);
            Destroy(chosen);
            candidates.Remove(chosen);
        }
    }

    private static void DamageHp(int damage)
    {
        PropValue<int> hitPoints = (Player.basePawn ?? throw new InvalidOperationException("Your vehicle is not ready yet.")).hp;
        // Writes through the property: 100 hit points and a damage of 30 leave 70.
        hitPoints.Set(hitPoints.Get() - damage);
    }

    /// <summary>
    /// One point more than the maximum exceeds even an undamaged module: with a maximum of 200 it
    /// deals 201. A module without a component is skipped.
    /// </summary>
    private static void Destroy(InternalModule module) => module.Component?.DoDamage(null, module.Component.MaxHitPoint + 1);
}
