namespace Vantrel.Core;

/// <summary>Where a gun gets its numbers from. Each call gives a copy.</summary>
public interface ITankFireParamProvider
{
    TankFireParameter GetTankFireParam();
}

/// <summary>Where a turret gets its numbers from. Each call gives a copy.</summary>
public interface ITurretParamProvider
{
    TurretParameter GetTurretParam();
}
