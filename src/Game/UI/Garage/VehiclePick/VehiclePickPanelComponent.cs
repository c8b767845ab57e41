using Avalonia.Interactivity;
using Vantrel.Core.OB;

namespace Vantrel.Core;

/// <summary>Takes the player's choice, and closes the screen.</summary>
public sealed class VehiclePickPanelComponent : VehiclePickXmlComponentBase
{
    private bool _isForcePick;
    private List<VehicleInfo>? _vehicleList;

    /// <inheritdoc cref="IVehiclePickScreen.Show"/>
    public void Show(bool isForcePick, List<VehicleInfo>? vehicleList)
    {
        _isForcePick = isForcePick;
        _vehicleList = vehicleList;
        view.VPCloseButton.Content = LocalizationManager.Get(isForcePick ? "ExitBattle" : "Close");
        view.VPObserverButton.IsVisible = GameModeManager.Instance.GetGameMode()?.IsObEnabled() == true;
        Entity.Get<VehiclePickCardListComponent>()!.Show(vehicleList);
        Entity.Get<VehiclePickBattleInfoComponent>()!.Refresh();
        Entity.Get<VehiclePickBattleLogComponent>()!.Refresh();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.VPConfirmButton.Click += OnConfirmClick;
        view.VPCloseButton.Click += OnCloseClick;
        view.VPObserverButton.Click += OnObserverClick;
        view.VPCleanMemoryButton.Click += OnCleanMemoryClick;
    }

    private static void Close() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.VEHICLE_PICK_PANEL);

    private void OnCloseClick(object? sender, RoutedEventArgs e) => Leave();

    /// <summary>Closes the screen without a choice. If a choice is required, asks whether to leave the battle instead.</summary>
    private void Leave()
    {
        if (_isForcePick)
            GameModeManager.Instance.TryExitGameMode();
        else
            Close();
    }

    /// <summary>Switches to spectating. When that ends during the battle, the screen opens again, unless the player already has a vehicle.</summary>
    private void OnObserverClick(object? sender, RoutedEventArgs e)
    {
        bool isForcePick = _isForcePick;
        List<VehicleInfo>? vehicleList = _vehicleList;
        OBService.Toggle();
        if (OBService.Instance is not { } observer)
            return;

        observer.OnOBStopped += () =>
        {
            if (!GameModeManager.Instance.IsBattleResulted && !OBService.IsPlayerFighting)
                GameModeManager.ShowPickVehicleUIWithList(isForcePick, vehicleList);
        };
        Close();
    }

    private void OnConfirmClick(object? sender, RoutedEventArgs e)
    {
        if (Entity.Get<VehiclePickCardListComponent>()!.SelectedVehicle is not { } vehicle)
            return;

        PlayerGameData.SelectedVehicleInfo = vehicle;
        VehiclePickEvent.Raise(vehicle);
        Close();
    }

    private void OnCleanMemoryClick(object? sender, RoutedEventArgs e) => CleanMemoryAsync(view).Forget("Cleaning the memory");

    /// <summary>Unloads vehicle models that are no longer used.</summary>
    private static async Task CleanMemoryAsync(VehiclePickPanel_ViewBinding screen)
    {
        screen.VPCleanMemoryButton.IsEnabled = false;
        screen.VPCleaningOverlay.IsVisible = true;
        try
        {
            // Let the notice appear first, since the game freezes during the cleanup.
            await Frame.Next();
            await Frame.Next();
            VehicleModelManager.Instance.UnloadAllPending();
            SceneHost.Current.Service<RenderPipeline>().Device.Collect();
        }
        finally
        {
            screen.VPCleaningOverlay.IsVisible = false;
            screen.VPCleanMemoryButton.IsEnabled = true;
        }
    }
}
