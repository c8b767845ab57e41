namespace Vantrel.Core;

/// <summary>The crew measures how far away the player's target is. What it has seen at the beginning it tells at the end.</summary>
public sealed class TankCrewSightSkillBuff : IBuffCaster, IDurationRecycleBuffCaster, IBuffIcon
{
    private TankFire? _tankFire;
    private bool _isAutoElevateGun;

    /// <summary>In degrees, above the line of sight.</summary>
    private float _fireAngle;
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
    /// <param name="isAutoElevateGun">The gun takes the angle at once.</param>
    /// <param name="tankFire">The gun.</param>
    public void RefreshProperty(float duration, bool isAutoElevateGun, TankFire tankFire)
    {
        Duration = MaxDuration = duration;
        _isAutoElevateGun = isAutoElevateGun;
        _tankFire = tankFire;
    }

    public void ApplyBuff(IBuffReceiver receiver)
    {
        if (CamManager.Instance.GetGameCamera() is not { } camera ||
            !_tankFire!.TryGetBarrelDirectionFromVector(camera.Transform.Position, camera.Transform.Forward, out Quaternion barrel, out float distance))
            return;

        _fireAngle = Turn.Between(camera.Transform.Forward, Vector3.Transform(Vector3.UnitZ, barrel));
        _fireDistance = distance;
    }

    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        if (isInterrupt)
            return;

        TankCrewSightSkillEvent measured = RecyclableVtrEvent.Get<TankCrewSightSkillEvent>();
        measured.FireAngle = _fireAngle;
        measured.FireDistance = _fireDistance;
        measured.IsAutoFireAngle = _isAutoElevateGun;
        VtrEventManager.DispatchEvent(measured);
    }

    public void OnQuarterTick(float deltaTime, out bool isDisposed) => isDisposed = false;

    public void OnRecycled()
    {
        _tankFire = null;
        _fireAngle = _fireDistance = 0;
    }
}
