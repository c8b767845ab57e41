/*
 * Connects the workshop's free camera to the player's input, the saved options and a form of
 * camera settings. OnActivate builds the ownership object, which is attached and detached with the
 * listeners and polled in every LateUpdate. The form's controls write straight to the camera,
 * while the move speed comes from the saved settings and is read again whenever options are saved.
 */
namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Camera of the workshop: when the player may move it, its speed, and its viewpoint.</summary>
public sealed class VehicleWorkshopCameraUIComponent : VehicleWorkshopFormUIComponent, IUpdatable, ILateUpdatable
{
    private WorkshopCameraOwnership _ownership = null!;

    protected override string Title => "CameraMode";
    /// <summary>
    /// The free camera and its controller must exist before activation, because OnActivate reads
    /// this at once.
    /// </summary>
    private FreeCamera Flyer => gameMode.FreeCamSystem!.CameraController!;

    public override void OnActivate()
    {
        var ghost = new WorkshopFlyGhost([view.HierarchyPanel, view.HierarchyDragHandle, view.InspectorPanel, view.InspectorDragHandle]);
        // The conditions are passed as functions, so that a test drive, a gizmo drag or a change
        // of layout is seen when they are called, not frozen at activation.
        _ownership = new WorkshopCameraOwnership(Flyer, ghost, () => gameMode.CurTestDrive.Get() || TransformGizmoManager.Instance.IsDragging, () => IsMobileMode);
        view.CameraOptionButton.Click += (_, _) => Open();
        ReadOptions();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_ownership.Attach, _ownership.Detach);
        Listen(gameMode.OnSavedOptions, ReadOptions);
        Listen(gameMode.CurTestDrive, OnTestDriveChanged);
    }

    public void Update(float dt)
    {
        if (CanUseShortcuts && InputActionManager.Instance.menuControl.Workshop.Focus.WasPerformedThisFrame)
            gameMode.FocusPickedRule();
    }

    public void LateUpdate(float dt) => _ownership.Poll();

    protected override void BuildOptions(BattleConfigCtrl form)
    {
        form.AddSection("CameraMode");
        form.AddToggle("Orthographic", Flyer.IsOrthographic, Flyer.SetOrthographic);
        form.AddSlider("OrthographicSize", Flyer.OrthographicSize, FreeCamera.MinOrthographicSize, FreeCamera.MaxOrthographicSize, wholeNumbers: false, Flyer.SetOrthographicSize);
        form.AddSection("CameraDirection");
        foreach (FreeCamera.CameraMode direction in Enum.GetValues<FreeCamera.CameraMode>())
        {
            // Each button captures its own direction, as a foreach variable is new in each pass.
            // Choosing one also closes the form.
            form.AddButton(direction.ToString(), ">", () =>
            {
                Flyer.currentMode = direction;
                Close();
            });
        }
    }

    private void ReadOptions() => Flyer.moveScale = VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.CameraMoveScale, 1f);

    /// <summary>
    /// Closes the form when a test drive starts. It isn't opened again when the drive ends.
    /// </summary>
    private void OnTestDriveChanged(bool before, bool isDriving)
    {
        if (isDriving)
            Close();
    }
}
