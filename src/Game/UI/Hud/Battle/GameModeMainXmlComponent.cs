/*
 * Shows the main HUD layer only while the HUD context allows it and armour inspection is off.
 * RefreshChrome reads both conditions afresh on activation and after a change of either, so their
 * order does not matter. The menu button only sends a toggle event.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Hides bars and buttons in views that they do not belong to, and opens the menu.</summary>
public sealed class GameModeMainXmlComponent : GameModeXmlComponent
{
    public override void OnActivate() => RefreshChrome();

    public override void AddListeners()
    {
        base.AddListeners();
        view.MenuButton.Click += OnMenuClicked;
        Listen(GameModeManager.Instance.HudContext, (_, _) => RefreshChrome());
        Listen(ArmorInspectService.IsActive, (_, _) => RefreshChrome());
    }

    private void RefreshChrome() =>
        view.Main.IsVisible = HudVisibilityPolicy.ShowChrome(GameModeManager.Instance.HudContext.Get()) && !ArmorInspectService.IsActive.Get();

    private static void OnMenuClicked(object? sender, RoutedEventArgs e) => VtrEventManager.FastDispatchEvent<ModeMenuToggleEvent>();
}
