namespace Vantrel.Core.OB;

/// <summary>
/// Automatic camera director of a battle: shows the action, stays with a vehicle or a hotspot for a while, and
/// moves smoothly from shot to shot.
/// </summary>
public sealed partial class OBCameraDirector
{
    public enum TargetMode { Vehicle = 0, Hotspot = 1 }

    /// <summary>Seconds after which the director may choose another subject, and after which it does.</summary>
    private const float MinDwellTime = 10, MaxIdleTime = 25;

    /// <summary>Until <see cref="MaxIdleTime"/>, another subject must be this many times as interesting as the present one.</summary>
    private const float SwitchHysteresis = 1.3f;

    /// <summary>Seconds for which the camera stays with the wreck of its target.</summary>
    private const float DeathHoldDuration = 2.5f;

    private const float HotspotShareOfIdleCuts = 0.45f;

    private readonly List<BaseInitSystem> _vehicles = [];
    private Camera? _camera;
    private TargetMode _targetMode;
    private int _targetIndex;
    private Hotspot? _currentHotspot;
    private float _dwellTimer;

    /// <summary>Time until which the target's wreck is shown; null if there is none.</summary>
    private float? _heldUntil;
    private float _savedFov = DefaultFov;

    public Camera? OutputCamera => _camera;
    public BaseInitSystem? CurrentTarget { get; private set; }
    public string CurrentShotName => GetShotDisplayName(CurrentShot);
    public int VehicleCount => _vehicles.Count;

    /// <summary>Whether the director chooses the subjects itself, and not the player.</summary>
    public bool IsAutoMode { get; private set; } = true;

    internal ShotType CurrentShot { get; private set; }

    /// <param name="camera">Gets its field of view back at the end.</param>
    public void Start(Camera? camera)
    {
        Forget();
        _camera = camera;
        _savedFov = camera?.FieldOfView ?? DefaultFov;
        _currentFov = DefaultFov;
        (_targetMode, _targetIndex, CurrentShot, IsAutoMode) = (TargetMode.Vehicle, 0, ShotType.Chase, true);
        _recentShots.Clear();
        (_dwellTimer, _heldUntil) = (0, null);
        ResetMotion();
    }

    public void Stop()
    {
        if (_camera.Exists())
            _camera.FieldOfView = _savedFov;
        _camera = null;
        Forget();
    }

    /// <summary>Sets the units that may be shown. Must be called each frame before <see cref="Tick"/>.</summary>
    public void RefreshVehicles(List<BaseInitSystem> vehicles)
    {
        _vehicles.Clear();
        foreach (BaseInitSystem vehicle in vehicles)
        {
            if (vehicle.IsAlive)
                _vehicles.Add(vehicle);
        }

        if (CurrentTarget is { } target)
        {
            if (_vehicles.IndexOf(target) is >= 0 and var index)
            {
                (_targetIndex, _heldUntil) = (index, null);
                return;
            }

            // Keep showing the wreck, long enough for the viewer to read whose it is.
            _heldUntil ??= GameTime.Now + DeathHoldDuration;
            if (GameTime.Now < _heldUntil)
                return;
        }

        if (_vehicles.Count == 0)
            (CurrentTarget, _targetIndex, _heldUntil) = (null, 0, null);
        else if (_targetMode == TargetMode.Vehicle)
            SetVehicleTarget(Math.Min(_targetIndex, _vehicles.Count - 1));
    }

    /// <summary>Advances one frame. Called when everything else is in place.</summary>
    public void Tick()
    {
        if (!_camera.Exists())
            return;

        if (_heldUntil is null)
        {
            DecayHotspots();
            if (_vehicles.Count == 0)
                return;

            _cachedCenter = FindCentre();
            UpdateTargetSelection();
            if (_targetMode == TargetMode.Vehicle ? CurrentTarget is not { IsAlive: true } : _currentHotspot is null)
                return;

            if (_transitioning)
                TickTransition(_camera);
            else
                TickFollow(_camera);
        }

        SndxManager.Instance.SetListenerTransform(_camera.Transform);
    }

    public void SetAutoMode(bool isAuto) => IsAutoMode = isAuto;

    /// <summary>Changes to the vehicle's next shot, or with -1 to the previous one. From a hotspot, goes to the nearest vehicle instead.</summary>
    public void CycleShot(int direction)
    {
        if (_currentHotspot is { } hotspot)
        {
            if (_vehicles.Count > 0)
                SwitchToVehicle(_vehicles.IndexOf(_vehicles.MinBy(vehicle => Vector3.Distance(vehicle.GetPosition(), hotspot.Center))!));
            return;
        }

        int index = Math.Max(0, Array.IndexOf(VehicleShotCandidates, CurrentShot));
        CurrentShot = VehicleShotCandidates[(index + direction + VehicleShotCandidates.Length) % VehicleShotCandidates.Length];
        ForgetSpeed();
    }

    /// <summary>Shows the vehicle that the player has selected.</summary>
    public void ManualSelectVehicle(BaseInitSystem? vehicle)
    {
        if (vehicle is not { IsDestroyed: false } || _vehicles.IndexOf(vehicle) is not (>= 0 and var index))
            return;

        SetVehicleTarget(index);
        BeginTransition();
    }

    private void Forget()
    {
        _vehicles.Clear();
        _interest.Clear();
        _hotspots.Clear();
        (CurrentTarget, _currentHotspot) = (null, null);
    }

    private void UpdateTargetSelection()
    {
        _dwellTimer += GameTime.Delta;
        if (_dwellTimer < MinDwellTime || !IsAutoMode)
            return;

        bool isTimeout = _dwellTimer >= MaxIdleTime;
        bool isVehicle = _targetMode == TargetMode.Vehicle;
        float current = isVehicle ? CurrentTarget is { } target ? GetInterest(target) : 0 : ScoreOf(_currentHotspot!) * HotspotScoreScale;
        if (current > CombatActiveThreshold && !isTimeout)
            return;

        (int vehicle, float interest) = FindBestVehicle(isVehicle ? CurrentTarget : null);
        (Hotspot? hotspot, float heat) = FindBestHotspot(isVehicle ? null : _currentHotspot);
        bool vehicleWins = vehicle >= 0 && (isTimeout || interest > current * SwitchHysteresis);
        bool hotspotWins = hotspot is not null && (isTimeout || heat > current * SwitchHysteresis);
        bool isHotspotTurn = vehicleWins ? Rand.Cosmetic.Value() * (interest + heat) < heat : heat > interest;
        if (hotspotWins && isHotspotTurn)
            SwitchToHotspot(hotspot!);
        else if (vehicleWins)
            SwitchToVehicle(vehicle);
        else if (isTimeout && isVehicle && _hotspots.Count > 0 && Rand.Cosmetic.Chance(HotspotShareOfIdleCuts))
            SwitchToHotspot(Rand.Cosmetic.Pick(_hotspots));
        else if (isTimeout)
            SwitchToVehicle((_targetIndex + 1) % _vehicles.Count);
    }

    private void SwitchToVehicle(int index)
    {
        SetVehicleTarget(index);
        PickVehicleShot();
        BeginTransition();
    }

    private void SetVehicleTarget(int index)
    {
        BaseInitSystem vehicle = _vehicles[index];
        (_targetMode, _targetIndex, CurrentTarget, _currentHotspot, _heldUntil) = (TargetMode.Vehicle, index, vehicle, null, null);
        BeginFollowing(vehicle);
    }

    private void SwitchToHotspot(Hotspot hotspot)
    {
        (_targetMode, CurrentTarget, _currentHotspot) = (TargetMode.Hotspot, null, hotspot);
        PickHotspotShot();
        _hotspotAngleSeed = Rand.Cosmetic.Range(0, MathF.Tau);
        BeginTransition();
    }
}
