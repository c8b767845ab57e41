namespace Vantrel.Core;

/// <summary>Darkens the rim of the picture while the player looks through the gun's sight, and says where the sight's marks are.</summary>
public sealed class VehicleFireCrossEffect : SceneComponent
{
    private const float SightDistance = 500;

    /// <summary>Smoothing rate (1/s).</summary>
    private const float FollowSpeed = 10;

    /// <summary>Jumps of the aim point by more than this fraction of the picture's width are followed at once.</summary>
    private const float MaxGlideFraction = 0.25f;

    /// <summary>Picture widths per metre of shake.</summary>
    private const float ShakeShare = 2;

    /// <summary>Maximum shake in metres: with more, heavy guns would throw the marks off the target.</summary>
    private const float MaxShake = 0.08f;

    private VehicleCameraPlugin _plugin = null!;
    private VehicleFireCrossEffectData _data = new();
    private PostVolume _volume = null!;
    private PostProfile _vignette = null!;
    private Vector3 _rimCenter;

    /// <summary>The negative elevation of the gun for the range, in degrees: the line of sight stays on the target.</summary>
    public float fireAngle { get; set; }

    /// <summary>Data of the present sight, which may define a dark rim of its own.</summary>
    public UserSightData? userSightData { get; set; }

    /// <summary>Whether the player looks through the sight.</summary>
    public bool doUpdateVignette { get; private set; }

    /// <summary>The place of the sight's marks in pixels from the lower left; Z is negative if it is behind the camera.</summary>
    public Vector3 LastSightScreenPos { get; private set; }

    private Camera Eye => _plugin.mainCamera!;

    /// <summary>The dark rim of the present sight. Not cached, since the player may be back in the sight before its data are loaded.</summary>
    private VehicleFireCrossEffectData Rim => userSightData?.overrideFireCrossEffectData ?? _data;

    public void Initialize(VehicleCameraPlugin cameraPlugin)
    {
        _plugin = cameraPlugin;
        _volume = RPNVolumeSystem.Vignette;
        _vignette = _volume.Profile!;
        _data = cameraPlugin.VehicleInitSystem.CurPlayerStateParam.overrideFireCrossData ??
            StaticResourcesReferences.Instance?.defaultFireCrossEffectData ?? _data;
    }

    public void OnUseFireCross()
    {
        doUpdateVignette = true;
        _volume.Enabled = true;
    }

    public void OnStopUsingFireCross()
    {
        // All cameras share the one vignette, so only the effect that switched it on switches it off.
        if (doUpdateVignette && _volume.Exists())
            _volume.Enabled = false;
        doUpdateVignette = false;
    }

    /// <summary>Updates the places of the rim and the sight's marks. Called when the camera is in place.</summary>
    public void TickLate()
    {
        if (!doUpdateVignette)
            return;

        Int2 screen = Eye.PixelSize;
        Vector3 gun = ProjectGun(), shake = _plugin.ShakeDelta;
        shake *= ShakeShare * screen.X * MathF.Min(1, MaxShake / shake.Length());
        bool isUnconnected = _plugin.VehicleInitSystem.vehicleTextData!.isZoomPointVerticalUnconnected;
        _rimCenter = Follow(_rimCenter, isUnconnected ? gun with { Y = screen.Y * 0.5f } : gun, shake, screen.X);
        LastSightScreenPos = Follow(LastSightScreenPos, gun, shake, screen.X);
        bool isStatic = Rim.isStaticSightRect && _plugin.GetCurrentCameraModule() is not IDirectionIndicator;
        if (isStatic)
            LastSightScreenPos = new Vector3(screen.X * 0.5f, screen.Y * 0.5f, 0);
        ShowRim(isStatic, screen);
    }

    protected override void OnRemoved() => OnStopUsingFireCross();

    private static Vector3 Follow(Vector3 from, Vector3 gun, Vector3 shake, float width)
    {
        bool glides = Vector2.Distance(from.AsVector2(), gun.AsVector2()) < width * MaxGlideFraction;
        return glides ? Vector3.Lerp(from, gun + shake, Math.Clamp(FollowSpeed * GameTime.Delta, 0, 1)) : gun;
    }

    private Vector3 ProjectGun()
    {
        Vector3 muzzle = Turn.Angles(_plugin.VehicleInitSystem.vehicleComponents.mainTankFire!.GetFFPoint()!.Rotation);
        Quaternion line = Turn.Euler(muzzle.X - fireAngle, muzzle.Y, 0);
        return Eye.WorldToScreen(Transform.Position + Vector3.Transform(Vector3.UnitZ, line) * SightDistance);
    }

    private void ShowRim(bool isStatic, Int2 screen)
    {
        VehicleFireCrossEffectData rim = Rim;
        float fraction = rim.minFov == rim.maxFov ? 0 : Math.Clamp((Eye.FieldOfView - rim.minFov) / (rim.maxFov - rim.minFov), 0, 1);
        (_vignette.VignetteSoftness, _vignette.VignetteIsRound) = (rim.isSmoothness, rim.isRounded);
        _vignette.VignetteIntensity = Math.Clamp(fraction, rim.minIntensity, rim.maxIntensity);
        _vignette.VignetteCenter = isStatic || _rimCenter.Z <= 0
            ? new Vector2(isStatic ? 0.5f : 2)
            : new Vector2(_rimCenter.X / screen.X, _rimCenter.Y / screen.Y);
    }
}
