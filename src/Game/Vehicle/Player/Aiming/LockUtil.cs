namespace Vantrel.Core;

/// <summary>Finds the target that the player aims at.</summary>
public static class LockUtil
{
    /// <summary>Factor of the visibility range for aircraft, and the range in metres at which pilots see ground units.</summary>
    private const float AircraftRangeFactor = 10, PilotRange = 3000;

    /// <summary>The visible enemy closest to the centre of the view, or null.</summary>
    /// <param name="self">The player's unit.</param>
    /// <param name="maxHDegress">Maximum angle to the left and right of the view.</param>
    public static BaseInitSystem? GetMinDegreeBaseInitSystem(BaseInitSystem self, float maxHDegress)
    {
        if (CamManager.Instance.GetGameCamera() is not { } camera)
            return null;

        Vector3 eye = camera.Transform.Position, forward = camera.Transform.Forward;
        BaseInitSystem? best = null;
        float bestAngle = float.PositiveInfinity;
        foreach (Identity identity in Identity.GlobalTeamList)
        {
            if (identity.isDestroyed || identity.ownerTeam == self.OwnerTeam || identity.baseInitSystem is not { IsAlive: true } unit || unit.IsInSmoke())
                continue;

            Vector3 offset = unit.GetPlayerPosition() - eye;
            float angle = Turn.Between(forward, offset);
            if (angle >= bestAngle || Turn.Between(forward with { Y = 0 }, offset with { Y = 0 }) > maxHDegress ||
                offset.Length() > RangeOfSight(self, unit) || !self.CheckVisibilityToVehicle(unit))
                continue;

            best = unit;
            bestAngle = angle;
        }

        return best;
    }

    /// <summary>The distance in metres from which the player's unit sees another one.</summary>
    public static float RangeOfSight(BaseInitSystem self, BaseInitSystem unit) => RangeOfSight(self) * (unit is FlightInitSystem ? AircraftRangeFactor : 1);

    /// <summary>The distance in metres from which the player's unit sees ground units.</summary>
    public static float RangeOfSight(BaseInitSystem self) => self is FlightInitSystem ? PilotRange : self.GetViewDistance();
}
