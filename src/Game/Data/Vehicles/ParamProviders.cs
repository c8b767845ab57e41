namespace Vantrel.Core;

/// <summary>Provides the parameters of a gun. Each call returns a copy.</summary>
public interface ITankFireParamProvider
{
    TankFireParameter GetTankFireParam();
}

/// <summary>Provides the parameters of a turret. Each call returns a copy.</summary>
public interface ITurretParamProvider
{
    TurretParameter GetTurretParam();
}
