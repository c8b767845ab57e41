using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>The ways out of the garage. One whose screen is not part of the game is not there.</summary>
public sealed class GarageNavMenuXmlComponent : GarageXmlComponent
{
    private (Button Button, UDocUIEnum Screen)[] _places = [];

    public override void OnActivate()
    {
        _places =
        [
            (view.SettingButton, UDocUIEnum.GAME_SETTING_PANEL), (view.TechTreeButton, UDocUIEnum.TECH_TREE_PANEL),
            (view.ModHubButton, UDocUIEnum.NET_WORKSHOP), (view.ReplayButton, UDocUIEnum.REPLAY_PANEL)
        ];
        foreach ((Button button, UDocUIEnum screen) in _places)
            button.IsVisible = UDocUIManager.Instance.TypeMapping.ContainsKey(screen);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        foreach ((Button button, _) in _places)
            button.Click += OnPlaceClicked;
        view.ShowcaseButton.Click += OnShowcaseClicked;
        view.ExitButton.Click += OnExitClicked;
    }

    public override void RemoveListeners()
    {
        foreach ((Button button, _) in _places)
            button.Click -= OnPlaceClicked;
        view.ShowcaseButton.Click -= OnShowcaseClicked;
        view.ExitButton.Click -= OnExitClicked;
        base.RemoveListeners();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _places = [];
    }

    private void OnPlaceClicked(object? sender, RoutedEventArgs e) =>
        UDocUIManager.Instance.ShowGameComponentUI(Array.Find(_places, place => place.Button == sender).Screen, static screen =>
        {
            if (screen is GameSettingXmlCtrl settings)
                settings.SetTab(eGameSettingTab.Garage);
        });

    private static void OnShowcaseClicked(object? sender, RoutedEventArgs e)
    {
        GarageHeroCameraToggledEvent toggle = RecyclableVtrEvent.Get<GarageHeroCameraToggledEvent>();
        toggle.IsActive = true;
        VtrEventManager.DispatchEvent(toggle);
    }

    private static void OnExitClicked(object? sender, RoutedEventArgs e) => GameDialog.ShowConfirm(LocalizationManager.Get("QuitGameConfirm"), isConfirmed =>
    {
        if (!isConfirmed)
            return;

        GarageManager.Instance.RememberPickedVehicle();
        SceneHost.Current.Service<DisplayService>().Display.RequestClose();
    }, hasCancel: true);
}
