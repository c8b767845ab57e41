namespace Vantrel.Core.Data;

/// <summary>Provides a gun with the parameters of its part.</summary>
public sealed class DIYTankFireParamWrapper(DIYGunData gunData, DIYUserDefined.Rule rule) : ITankFireParamProvider
{
    private readonly DIYUserDefined.Rule m_Rule = rule;
    private readonly DIYGunData m_gunData = gunData;

    public TankFireParameter GetTankFireParam()
    {
        TankFireParameter gun = m_gunData.GetCustomTankFireParameter(m_Rule);
        gun.isFireDymIfExtraTurret = true;
        return gun;
    }
}

/// <summary>Provides a turret with the parameters of its part. Parts that add an aiming mode affect only the main turret.</summary>
public sealed class DIYSubTurretParamWrapper(DIYTurretData turretData, DIYUserDefined.Rule rule) : ITurretParamProvider
{
    private readonly DIYUserDefined.Rule _rule = rule;
    private readonly DIYTurretData _turretData = turretData;

    public TurretParameter GetTurretParam() => _turretData.GetTurretParameter(_rule, null);
}
