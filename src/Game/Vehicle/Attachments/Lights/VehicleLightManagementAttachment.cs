using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>Controls the lights of a vehicle, by its player's switches and by the way it drives.</summary>
public sealed class VehicleLightManagementAttachment : GameComponent<VehicleAttachmentConfig>, IQuarterTickable, IPawnControlledComponent
{
    /// <summary>Minimum steering, and its minimum duration in seconds, for an automatic turn signal.</summary>
    private const float AutoBlinkerSteerValueThreshold = 0.1f, AutoBlinkerSteerLastingThreshold = 0.25f;

    /// <summary>Turn rate in radians per second above which the brake lights stay off, as when the vehicle turns on the spot.</summary>
    private const float TurningYawRate = 0.1f;

    /// <summary>Screen height, as a fraction, below which the lights of other vehicles are not drawn.</summary>
    private const float MinScreenFraction = 0.025f;

    private readonly Lifetime _life = new();

    /// <summary>The vehicle's lights. Empty until their surfaces are ready.</summary>
    private List<VehicleLightAttachment> _lightAttachments = [];

    private LodGroup? _detail;
    private bool _isLightEnabled, _isAutoBlinker;
    private bool _isLowBeamOn, _isHighBeamOn, _isBrakeLightOn, _isReverseLightOn, _isLeftBlinkerManualOn, _isRightBlinkerManualOn;
    private float _steerLastingTime;

    /// <summary>Side of the automatic turn signal: -1 left, 1 right, 0 none.</summary>
    private int _autoBlinkerSide;

    public bool IsBeamOn => _isLowBeamOn || _isHighBeamOn;

    private VehicleInitSystem Vehicle => Config.Vehicle!;

    /// <summary>Whether the vehicle has lights of this type, and its lights are enabled.</summary>
    public bool HasLightType(EVehicleLightType lightType)
    {
        foreach (VehicleLightAttachment light in _lightAttachments)
        {
            if (light.lightType == lightType)
                return _isLightEnabled;
        }

        return false;
    }

    /// <summary>Cycles through off, low beam and both beams, as far as the vehicle has them.</summary>
    public void ToggleBeam()
    {
        bool hasLow = HasLightType(EVehicleLightType.LowBeam), hasHigh = HasLightType(EVehicleLightType.HighBeam);
        (_isLowBeamOn, _isHighBeamOn) = hasLow && hasHigh
            ? (!_isHighBeamOn, _isLowBeamOn && !_isHighBeamOn)
            : (hasLow && !_isLowBeamOn, hasHigh && !_isHighBeamOn);
        RefreshLights();
    }

    public bool GetBlinkerManualOn(bool isLeft) => isLeft ? _isLeftBlinkerManualOn : _isRightBlinkerManualOn;

    public void ToggleBlinkerManualOn(bool isLeft)
    {
        _isLeftBlinkerManualOn ^= isLeft;
        _isRightBlinkerManualOn ^= !isLeft;
        RefreshLights();
    }

    public override void OnActivate()
    {
        base.OnActivate();
        Initialize();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Vehicle.OnVehicleDestroyed, ReadSettings);
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, ReadSettings);
        Listen(Vehicle.vehicleComponents.OnAttachmentsChanged, Initialize);
    }

    public void QuarterTick(float interval)
    {
        VehicleComponents parts = Vehicle.vehicleComponents;
        if (!_isLightEnabled || _lightAttachments.Count == 0 || parts.vehicleController is not { vehicleInput: { } input, vehicleOutput: { } output })
            return;

        float yawRate = parts.rigidbody!.Transform.DirectionToLocal(parts.rigidbody.AngularVelocity).Y;
        _isBrakeLightOn = input.accelG == 0 && MathF.Abs(yawRate) <= TurningYawRate;
        _isReverseLightOn = output.reversing;
        _steerLastingTime = _isAutoBlinker && MathF.Abs(input.steerG) > AutoBlinkerSteerValueThreshold ? _steerLastingTime + interval : 0;
        _autoBlinkerSide = _steerLastingTime > AutoBlinkerSteerLastingThreshold ? MathF.Sign(input.steerG) : 0;
        RefreshLights();
    }

    public void OnControllerChanging() { }
    public void OnControllerChanged() => ReadSettings();

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        _life.End();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_lightAttachments, _detail, _steerLastingTime, _autoBlinkerSide) = ([], null, 0, 0);
        _isLightEnabled = _isAutoBlinker = _isLowBeamOn = _isHighBeamOn = false;
        _isBrakeLightOn = _isReverseLightOn = _isLeftBlinkerManualOn = _isRightBlinkerManualOn = false;
    }

    private void Initialize() => AsyncInitialize(_life.Begin()).Forget("Building the lights of a vehicle");

    private async Task AsyncInitialize(CancellationToken token)
    {
        List<VehicleLightAttachment> lights = Vehicle.vehicleComponents.GetAttachments<VehicleLightAttachment>();
        await Task.WhenAll(lights.Select(static light => light.Component!.AsyncInitialize()));
        token.ThrowIfCancellationRequested();

        List<ILodRenderer> surfaces = [.. lights.SelectMany(static light => light.Component?.GetMeshRenderers() ?? [])];
        if (surfaces.Count > 0)
            _detail ??= sceneObject!.Add<LodGroup>();
        _detail?.Levels = [new LodLevel { Height = MinScreenFraction, Renderers = surfaces }];
        _lightAttachments = lights;
        ReadSettings();
    }

    /// <summary>
    /// Reads the player's settings, which may depend on whether the
    /// local player drives the vehicle. The lights of a wreck are off.
    /// </summary>
    private void ReadSettings()
    {
        MiscSetting settings = CommonDataManager.Instance.GetMiscSetting();
        bool isOwn = Vehicle.IsLocalPlayer();
        _isLightEnabled = !Vehicle.IsDestroyed && (settings.vehicleLight == EVehicleLight.all_players || settings.vehicleLight == EVehicleLight.player_only && isOwn);
        _isAutoBlinker = settings.isAutoBlinker.ToBool();
        _detail?.ForcedLevel = isOwn ? 0 : -1;
        RefreshLights();
    }

    private void RefreshLights()
    {
        foreach (VehicleLightAttachment light in _lightAttachments)
            light.Component?.isLightOn.Set(_isLightEnabled && IsOn(light.lightType));
    }

    private bool IsOn(EVehicleLightType type) => type switch
    {
        EVehicleLightType.LowBeam => _isLowBeamOn,
        EVehicleLightType.HighBeam => _isHighBeamOn,
        EVehicleLightType.PositionLight => IsBeamOn,
        EVehicleLightType.LeftBlinker => _isLeftBlinkerManualOn || _autoBlinkerSide < 0,
        EVehicleLightType.RightBlinker => _isRightBlinkerManualOn || _autoBlinkerSide > 0,
        EVehicleLightType.BrakeLight => _isBrakeLightOn,
        EVehicleLightType.ReverseLight => _isReverseLightOn,
        _ => false
    };
}
