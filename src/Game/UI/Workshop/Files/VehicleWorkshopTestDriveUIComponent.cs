/*
 * Switches the workshop between its editing layout and its driving layout, and starts or ends a
 * drive from two buttons. The buttons ask the game mode to enter or leave; the layout is then
 * updated by the listener on CurTestDrive, so it also follows a drive that starts or ends
 * elsewhere. A design is saved before it is driven, so a failed save means no drive.
 */
namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Starts and ends a test drive of the design.</summary>
public sealed class VehicleWorkshopTestDriveUIComponent : VehicleWorkshopUIComponent
{
    public override void OnActivate()
    {
        view.TestDriveButton.Click += (_, _) => StartAsync().Forget("a test drive");
        view.StopActButton.Click += (_, _) => gameMode.ExitTestDrive();
        RefreshLayout();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(gameMode.CurTestDrive, (_, _) => RefreshLayout());
    }

    public override void BindL10n()
    {
        view.TestDriveButton.Content = LocalizationManager.Get("TestDrive");
        view.StopActButton.Content = LocalizationManager.Get("StopTestDrive");
    }

    public void RefreshLayout()
    {
        bool isDriving = gameMode.CurTestDrive.Get();
        SetVisible(view.WorkshopBar, !isDriving);
        SetVisible(view.TestDriveBar, isDriving);

        // Hide the editor's touch controls below the driving controls.
        SetVisible(view.SceneView, !isDriving);
        SetVisible(view.MobileCameraCluster, !isDriving);
        bool isFlownByTouch = IsMobileMode && !isDriving;
        ctrl.Chrome.SetActive(isFlownByTouch, isFlownByTouch);
    }

    private async Task StartAsync()
    {
        if (gameMode.isApplyingRuleChanges.Get())
            return;

        string name = gameMode.CurUserDefined.Get().definedName;
        // An unnamed design goes through SavePreset, which gets EnterTestDrive as its callback, so
        // nothing is awaited here. A named one is saved under its name, and the drive starts only
        // if that succeeds and this component is still alive after the await.
        if (string.IsNullOrEmpty(name))
        {
            Entity.Get<VehicleWorkshopLoadSaveUIComponent>()!.SavePreset(gameMode.EnterTestDrive);
            GameDialog.ShowToast(LocalizationManager.Get("DriveSavedVehicle"));
        }
        else if (await gameMode.SaveUserDefined(name, overwriteWithoutConfirm: !gameMode.HasUnsavedWork(), createThumbnail: true) && IsAlive)
            gameMode.EnterTestDrive();
    }
}
