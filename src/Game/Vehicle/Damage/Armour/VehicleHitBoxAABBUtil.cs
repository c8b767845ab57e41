namespace Vantrel.Core;

public static class VehicleHitBoxAABBUtil
{
    /// <summary>Wakes every vehicle whose box a search has found. Returns how many there were: with none, a closer look finds nothing.</summary>
    /// <param name="owner">The shooter's own vehicle, which stays as it is.</param>
    public static int ToggleOnColliders(ReadOnlySpan<Collider> aabbColliders, BaseInitSystem? owner)
    {
        int count = 0;
        foreach (Collider collider in aabbColliders)
        {
            if (!VehicleDetectionComponent.TryGet(collider, out VehicleDetectionComponent? box) || box.vehicle == owner)
                continue;

            box.ToggleHitBox(enable: true, VehicleDetectionComponent.ShotTicks);
            count++;
        }

        return count;
    }
}
