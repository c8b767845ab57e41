namespace Vantrel.Core;

// Where guns, turrets, armour and modules join the assembly.
public sealed partial class VehicleInitSystem
{
    protected override IReadOnlyList<HitBox> GetHitBoxes() => vehicleComponents.HitBoxes;

    /// <summary>After the core components: guns and turrets.</summary>
    private static async Task CreateFireSystems(CancellationToken token)
    {
        await FrameBudget.ThrottleAsync(token);
        token.ThrowIfCancellationRequested();
    }

    /// <summary>First thing in the wiring: plates and modules learn whose they are.</summary>
    private void WireArmour()
    {
        for (int i = 0; i < vehicleComponents.HitBoxes.Count; i++)
        {
            vehicleComponents.HitBoxes[i].Initialized(this, resetTags: true);
            vehicleComponents.HitBoxes[i].SetIndex(i);
        }

        for (int i = 0; i < referenceManager!.InternalModules.Count; i++)
        {
            referenceManager.InternalModules[i].Initialize(this);
            referenceManager.InternalModules[i].SetIndex(i);
        }
    }

    /// <summary>Last thing in the wiring: further muzzles and the gunners' points of view.</summary>
    private void WireFireSystems() { }

    /// <summary>After the wiring, just before the body is free.</summary>
    private void CreateTurretActions() { }

    /// <summary>Everything ticks by now: guns find their turrets, and modules what they drive.</summary>
    private void LinkFireSystems() { }
}
