namespace Vantrel.Core;

public static class VehicleHitBoxAABBUtil
{
    /// <summary>
    /// Enables the plates and modules of every unit whose box a search has found.
    /// Returns the number of boxes: with none, a closer search finds nothing.
    /// </summary>
    /// <param name="owner">The shooter's own unit, which is skipped.</param>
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
