/*
 * Registers two console commands through AddEffectCommands: one takes an effect from the pools and
 * places it ahead of the player's vehicle, the other logs the pools in use.
 */
namespace Vantrel.Core;

// Console commands that show an effect, and list the pools of effects.
public sealed partial class ConsoleCommandManager
{
    private static void AddEffectCommands()
    {
        GameLog.AddCommand("show-effect", "Shows an effect ten metres in front of your vehicle", ShowEffect);
        GameLog.AddCommand(CommandScope.Everywhere, "effect-pools", "Effects that are seen now, and how many more are ready", PrintEffectPools);
    }

    private static void ShowEffect(string name)
    {
        Transform vehicle = Player.GetRigidbody()?.Transform ?? throw new InvalidOperationException("Your vehicle is not ready yet.");
        // Null has two causes, which HasObject tells apart: a known effect is still being loaded,
        // or the name is unknown.
        if (PoolManager.CreateObject(name, vehicle.Position + vehicle.Forward * 10, vehicle.LocalAngles) is null)
            GameLog.Info(LogModule.System, PoolManager.HasObject(name) ? $"{name} is being loaded. Try again." : $"There is no effect '{name}'.");
    }

    private static void PrintEffectPools()
    {
        // Without a catalog nothing is logged. Pools that hold only idle copies are left out.
        foreach (SpawnPool pool in PoolManager.Catalog?.Pools.Where(static pool => pool.ActiveCount > 0) ?? [])
            GameLog.Info(LogModule.System, $"{pool.Key}: {pool.ActiveCount} seen, {pool.IdleCount} ready");
    }
}
