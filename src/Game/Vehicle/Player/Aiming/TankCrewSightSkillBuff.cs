namespace Vantrel.Core;

/// <summary>The crew measures the distance to the player's target at the beginning of this buff, and reports the result at its end.</summary>
public sealed class TankCrewSightSkillBuff : IBuffCaster, IDurationRecycleBuffCaster, IBuffIcon
{
    private TankFire? _tankFire;
    private bool _isAutoElevateGun;

    /// <summary>The angle in degrees by which the gun has to be raised. Null if the crew has found none.</summary>
    private float? _fireAngle;

    private BulletData? _shell;

    /// <summary>Measured distance to the target; 0 without a target.</summary>
    private float _fireDistance;

    public bool IsMultipleCoff => false;
    public bool IsZeroBuff => false;
    public float CoffValue => 0;
    public float ConstValue => 0;
    public float Duration { get; set; }
    public float MaxDuration { get; set; }
    public Texture? IconSprite => GameRoot.GlobalCoreConfig.builtInIconConfig.sightSkillIcon;
    public Color IconColor => Color.White;

    public string GetBuffDisplayName() => LocalizationManager.Get("TankCrewAutoAimSkillBuff");

    /// <param name="duration">In seconds.</param>
    /// <param name="isAutoElevateGun">Whether the gun is raised automatically to the computed angle.</param>
    /// <param name="tankFire">The gun.</param>
    public void RefreshProperty(float duration, bool isAutoElevateGun, TankFire tankFire)
    {
        Duration = MaxDuration = duration;
        _isAutoElevateGun = isAutoElevateGun;
        _tankFire = tankFire;
    }

    public void ApplyBuff(IBuffReceiver receiver)
    {
        if (CamManager.Instance.GetGameCamera()?.Transform is not { } eye || _tankFire!.FindAim(eye.Position, eye.Forward) is not { } target)
            return;

        Vector3 offset = target - _tankFire.GetFFPoint()!.Position;
        _fireDistance = offset.Length();
        _shell = _tankFire.GetBulletAtIndex(_tankFire.currentBulletId);

        // The low arc: in the sight, no gun can be raised enough for a high one.
        if (!_tankFire.CalculateBarrelDirection(target, isFlat: true, out Quaternion barrel))
            return;

        // In the sight, the gun points along the view; otherwise it is laid on the target itself. Only the elevations
        // matter: a barrel beside the sight also points a little to the side.
        bool isInSight = _tankFire.baseInitSystem is VehicleInitSystem { vehicleComponents.playerCamera.inZoomState: true };
        _fireAngle = Turn.Angles(Turn.Look(isInSight ? eye.Forward : offset)).X - Turn.Angles(barrel).X;
    }

    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        if (isInterrupt || _fireDistance <= 0)
            return;

        VtrEventManager.DispatchEvent(new TankCrewSightSkillEvent
        {
            FireAngle = _fireAngle ?? 0,
            FireDistance = _fireDistance,
            Shell = _shell,
            IsAutoFireAngle = _isAutoElevateGun && _fireAngle is not null
        });
    }

    public void OnQuarterTick(float deltaTime, out bool isDisposed) => isDisposed = false;

    public void OnRecycled()
    {
        _tankFire = null;
        _fireAngle = null;
        _shell = null;
        _fireDistance = 0;
    }
}
