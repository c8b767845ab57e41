/*
 * Edits the settings of the whole map in a dialog. ShowDialog copies them into the fields, and
 * Apply writes the fields back. The ocean differs in that each change of its switch or height goes
 * to ApplyOceanState at once, so ShowDialog remembers the former state for Cancel to restore.
 * ShowDialog fills the fields with the quiet setters, as filling them must not set off that
 * preview.
 */
using Vantrel.Core.GameMode;

namespace Vantrel.Core.MapWorkshop;

/// <summary>
/// Map settings: season, ocean, allowed vehicles, and initial camera. The ocean is previewed at once, but all changes need "Apply".
/// </summary>
public sealed class MapWorkshopSceneSettingsUIComponent : MapWorkshopUIComponent
{
    private EditorDialog _dialog = null!;

    /// <summary>State of the sea when the dialog opened.</summary>
    private bool _prevOceanEnabled;
    private float _prevOceanHeight;

    /// <summary>
    /// Pairs each switch with its vehicle type. ShowDialog and Apply both go through these pairs,
    /// so a new type needs just one more entry here.
    /// </summary>
    private (Toggle Switch, EMapSupportVehicleType Type)[] Vehicles =>
    [
        (view.SceneVehicleGround, EMapSupportVehicleType.Ground), (view.SceneVehicleShip, EMapSupportVehicleType.Ship), (view.SceneVehicleAero, EMapSupportVehicleType.Aero)
    ];

    public override void OnActivate()
    {
        _dialog = new EditorDialog(view.SceneSettingsDialog, Cancel);
        view.SceneSettingsCloseButton.Click += (_, _) => Cancel();
        view.SceneSettingsCancelButton.Click += (_, _) => Cancel();
        view.SceneSettingsApplyButton.Click += (_, _) => Apply();
        view.SceneCamSetCurrentButton.Click += (_, _) => TakeView();
        view.SceneOceanToggle.Changed += _ => ShowOcean();
        view.SceneOceanHeight.Changed += _ => ShowOcean();
    }

    /// <summary>
    /// The choices follow the order of the enum's values, while ShowDialog and Apply cast between
    /// index and season. This works as long as the seasons are numbered from 0 without gaps.
    /// </summary>
    public override void BindL10n() =>
        view.SceneSeasonDropdown.SetChoices(Array.ConvertAll(Enum.GetValues<MapData.Season>(), static season => LocalizationManager.Get($"Season_{season}")));

    public override void OnDeactivate()
    {
        _dialog.Close();
        base.OnDeactivate();
    }

    public void ShowDialog()
    {
        // The sea's state must be noted before the user can change a field, since the preview
        // alters the visible sea.
        DIYMapSceneInfo scene = gameMode.SceneInfo;
        (_prevOceanEnabled, _prevOceanHeight) = (scene.isOceanEnabled, scene.oceanHeight);
        ShowPose(scene.sceneCameraPos.ToVector3(), scene.sceneCameraRot.ToQuaternion());
        view.SceneSeasonDropdown.SetQuietly((int)gameMode.Season);
        view.SceneOceanToggle.SetQuietly(scene.isOceanEnabled);
        view.SceneOceanHeight.SetWithoutNotify(scene.oceanHeight);
        view.SceneOceanHeight.IsEnabled = scene.isOceanEnabled;
        foreach ((Toggle vehicles, EMapSupportVehicleType type) in Vehicles)
            vehicles.SetQuietly(scene.mapSupportVehicleTypes.Contains(type));
        _dialog.Open();
    }

    private void ShowOcean()
    {
        // The height can be edited just while the ocean is switched on. ShowDialog sets this
        // itself, as its quiet setters do not lead here.
        view.SceneOceanHeight.IsEnabled = view.SceneOceanToggle.Value;
        MapDIYGameMode.ApplyOceanState(view.SceneOceanToggle.Value, view.SceneOceanHeight.Value);
    }

    private void Cancel()
    {
        _dialog.Close();
        // The preview never wrote to SceneInfo, so resetting the visible sea is enough to undo it.
        MapDIYGameMode.ApplyOceanState(_prevOceanEnabled, _prevOceanHeight);
    }

    private void Apply()
    {
        DIYMapSceneInfo scene = gameMode.SceneInfo;
        scene.sceneCameraPos = new SerializeVector3(view.SceneCamPosX.Value, view.SceneCamPosY.Value, view.SceneCamPosZ.Value);
        // The three angles are combined into one rotation and stored as four components, so 350
        // and -10 degrees describe the same turn.
        scene.sceneCameraRot = new SerializeVector4(Turn.Euler(view.SceneCamRotX.Value, view.SceneCamRotY.Value, view.SceneCamRotZ.Value));
        // A negative index, meaning no choice, becomes 0 and so selects the first season.
        gameMode.Season = (MapData.Season)Math.Max(view.SceneSeasonDropdown.Value, 0);
        (scene.isOceanEnabled, scene.oceanHeight) = (view.SceneOceanToggle.Value, view.SceneOceanHeight.Value);
        // Replaces the whole list, in the order of Vehicles. With all switches off, it is empty.
        scene.mapSupportVehicleTypes = [.. Vehicles.Where(static entry => entry.Switch.Value).Select(static entry => entry.Type)];
        _dialog.Close();
        MapDIYGameMode.ApplyOceanState(scene.isOceanEnabled, scene.oceanHeight);
    }

    /// <summary>
    /// Copies the pose of the editor's camera into the fields, where it still needs Apply to be
    /// stored. Without a camera, the fields keep their values.
    /// </summary>
    private void TakeView()
    {
        if (freeCam is { CameraTransform: { } cameraTransform })
            ShowPose(cameraTransform.Position, cameraTransform.Rotation);
    }

    private void ShowPose(Vector3 position, Quaternion rotation)
    {
        view.SceneCamPosX.SetWithoutNotify(position.X);
        view.SceneCamPosY.SetWithoutNotify(position.Y);
        view.SceneCamPosZ.SetWithoutNotify(position.Z);
        Vector3 angles = Turn.Angles(rotation);
        view.SceneCamRotX.SetWithoutNotify(FullTurn(angles.X));
        view.SceneCamRotY.SetWithoutNotify(FullTurn(angles.Y));
        view.SceneCamRotZ.SetWithoutNotify(FullTurn(angles.Z));

        // Brings negative angles into the range from 0 to 360: -90 becomes 270, and 45 stays 45.
        // One turn is added at most.
        static float FullTurn(float degrees) => degrees < 0 ? degrees + 360 : degrees;
    }
}
