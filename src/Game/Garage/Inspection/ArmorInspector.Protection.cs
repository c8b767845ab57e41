/*
 * Keeps the protection map in step with what the player sees and tests. Every change, whether of
 * shell, distance, damage, camera or vehicle, goes through MarkMapDirty, which cancels the sampler
 * and sets a time before which no new run may begin. UpdateProtectionMap, called each late frame
 * during an inspection, detects movement, begins a run once that time has passed, advances the
 * sampler and hands a new map to the material. BeginInspect must call ResetProtectionMap first, so
 * that a new vehicle does not show the map of the one before.
 */
namespace Vantrel.RPNCore;

// The protection map: where a shell penetrates, as seen from the camera. It is calculated when
// camera and vehicle stand still; until then, the last map stays projected onto the plates.
public sealed partial class ArmorInspector
{
    /// <summary>In seconds of real time.</summary>
    private const float CameraSettleDelay = 0.15f, AfterShotDelay = 0.3f;

    private static readonly ShaderProperty PROPERTY_PROTECTION_MAP = ShaderProperty.Id("_ProtectionMap"), PROPERTY_MAP_RECT = ShaderProperty.Id("_MapRect");
    private static readonly ShaderProperty PROPERTY_MAP_READY = ShaderProperty.Id("_MapReady"), PROPERTY_MAP_CAPTURE_DIR = ShaderProperty.Id("_MapCaptureDir");

    /// <summary>Materials cannot store matrices. These are the columns that give x, y and w of a point in the map.</summary>
    private static readonly ShaderProperty[] PROPERTY_MAP_CAPTURE_VP = [ShaderProperty.Id("_MapCaptureX"), ShaderProperty.Id("_MapCaptureY"), ShaderProperty.Id("_MapCaptureW")];

    private readonly ProtectionMapSampler _protectionSampler = new(GameDataManager.isMobile);
    /// <summary>
    /// This inspector's own copy of ProtectionOverlayMaterial, made in OnCreated and disposed of in
    /// OnRemoved. It stays null if none is assigned, and the protection view then never turns on.
    /// </summary>
    private Material? _protectionMaterial;
    private BulletData? _protectionBullet;
    private float _distance = 10;
    /// <summary>
    /// The dirty flag clears as soon as a run begins, not when it ends, so CurrentMap also requires
    /// an idle sampler.
    /// </summary>
    private bool _isProtectionView, _isMapDirty;
    private float _resampleReadyTime;
    private int _appliedMapVersion;
    private ViewPose _lastCamera, _lastVehicle;
    private float _lastCameraFov;

    /// <summary>The map on the plates, if there is one that is up to date.</summary>
    public ProtectionMapSampler? CurrentMap => _isProtectionView && !_isMapDirty && _protectionSampler.State == ProtectionMapSampler.EState.Idle ? _protectionSampler : null;

    public void DeactivateProtectionView()
    {
        _isProtectionView = false;
        _protectionSampler.Cancel();
    }

    private void ResetProtectionMap()
    {
        _distance = ArmorMainXmlComponent.FirstDistance;
        _protectionMaterial?.Set(PROPERTY_MAP_READY, 0);
        MarkMapDirty(0);
    }

    private void MarkMapDirty(float delay)
    {
        _isMapDirty = true;
        // Max keeps a short delay from cutting a longer one: after a shot at 10.0 s the time is
        // 10.3, and a camera movement at 10.1 (10.25) leaves it there.
        _resampleReadyTime = MathF.Max(_resampleReadyTime, GameTime.RealNow + delay);
        _protectionSampler.Cancel();
    }

    private void HandleDistanceChanged(InspectShellDistanceChangedEvent change)
    {
        _distance = change.Distance;
        MarkMapDirty(CameraSettleDelay);
    }

    private void HandleRuntimeArmor(InspectRuntimeArmorEvent request)
    {
        if (_protectionMaterial is null)
            return;

        _protectionBullet = request.TestBullet;
        MarkMapDirty(CameraSettleDelay);
        // If the view is already on, the plates have the material, and only the shell changes.
        if (_isProtectionView)
            return;

        _isProtectionView = true;
        foreach (HitBox plate in _hitBoxList)
            RendererOf(plate)?.Material = _protectionMaterial;
    }

    private void UpdateProtectionMap(Camera camera, BaseInitSystem vehicle)
    {
        if (!_isProtectionView || _protectionMaterial is null || _protectionBullet is null)
            return;

        ViewPose eye = ViewPose.Of(camera.Transform), body = new(vehicle.GetPosition(), vehicle.GetRotation());
        // Poses are compared with those of the previous frame, so continued movement keeps
        // postponing the run.
        if (!eye.IsNear(_lastCamera, 0.01f, 0.05f) || !ViewPose.IsSameLens(camera.FieldOfView, _lastCameraFov) || !body.IsNear(_lastVehicle, 0.05f, 0.5f))
            MarkMapDirty(CameraSettleDelay);
        (_lastCamera, _lastVehicle, _lastCameraFov) = (eye, body, camera.FieldOfView);

        if (_isMapDirty && GameTime.RealNow >= _resampleReadyTime)
        {
            // If the sampler refuses to begin, the map stays dirty and the next attempt waits 0.15
            // s.
            _isMapDirty = !_protectionSampler.Begin(camera, _hitBoxList, _protectionBullet, _distance);
            if (_isMapDirty)
                _resampleReadyTime = GameTime.RealNow + CameraSettleDelay;
        }

        _protectionSampler.Tick();
        if (_protectionSampler.MapVersion != _appliedMapVersion)
            ApplyMap(_protectionMaterial);
    }

    private void ApplyMap(Material material)
    {
        _appliedMapVersion = _protectionSampler.MapVersion;
        // After transposing, the rows X, Y and W hold the matrix's columns, so the shader needs
        // only one dot product for each coordinate.
        Matrix4x4 columns = Matrix4x4.Transpose(_protectionSampler.CaptureViewProjection);
        material.Set(PROPERTY_MAP_CAPTURE_VP[0], columns.X);
        material.Set(PROPERTY_MAP_CAPTURE_VP[1], columns.Y);
        material.Set(PROPERTY_MAP_CAPTURE_VP[2], columns.W);
        material.Set(PROPERTY_PROTECTION_MAP, _protectionSampler.MapTexture);
        material.Set(PROPERTY_MAP_RECT, _protectionSampler.MapRect);
        material.Set(PROPERTY_MAP_CAPTURE_DIR, new Vector4(_protectionSampler.CaptureForward, 0));
        material.Set(PROPERTY_MAP_READY, 1);
    }
}
