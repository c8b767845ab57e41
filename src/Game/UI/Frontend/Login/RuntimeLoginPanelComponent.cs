/*
 * Builds a sign-in card inside the social panel's popup and runs it through child components.
 * OnActivate leaves Common and Qr disabled; a sign-in button opens the popup and enables them. The
 * close button, the backdrop, hiding the panel and a completed login all go through TryHidePopup,
 * which disables them again. The flag isPopupOpen changes together with the popup's visibility and
 * guards both directions, so Common is told of showing and hiding in turn.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Sign-in while the game is running, in a popup of the social panel.</summary>
public sealed class RuntimeLoginPanelComponent : SocialPanelXmlComponent, ILoginAuthHost
{
    private bool isPopupOpen;

    public bool IsRuntimeLogin => true;
    public bool IsLogined => AccountManager.IsHttpLoginSucceed;
    /// <summary>
    /// Null until OnActivate has run, despite the non-nullable type; the same holds for Common and
    /// Qr.
    /// </summary>
    public LoginCard_ViewBinding AuthView { get; private set; } = null!;
    public LoginPanelCommonComponent Common { get; private set; } = null!;
    public QrLoginPanelComponent Qr { get; private set; } = null!;

    private Button[] LoginButtons => [view.FriendsLoginButton, view.ClanLoginButton, view.AccountLoginButton];

    public override void OnActivate()
    {
        AuthView = LoginCard_ViewBinding.BuildInto(view.LoginPopupPlace);

        // Remove the card's own border, as the popup already has one.
        AuthView.root.Classes.Remove("glass");
        ((Border)AuthView.root).Padding = default;
        Common = AddChild<LoginPanelCommonComponent>();
        AddChild<LoginPanelAccountComponent>();
        Qr = AddChild<QrLoginPanelComponent>();
        Common.SetEnabled(false);
        Qr.SetEnabled(false);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        foreach (Button button in LoginButtons)
            button.Click += OnLoginButtonClicked;
        view.LoginPopupCloseButton.Click += OnCloseClicked;
        view.LoginPopupBackdrop.Tapped += OnCloseClicked;
    }

    public override void OnHidden() => TryHidePopup();

    public void HandleLoginCompleted(string account) => TryHidePopup();

    /// <summary>Hides the popup. True if it was open.</summary>
    public bool TryHidePopup()
    {
        if (!isPopupOpen)
            return false;

        // The flag is cleared before Common is notified, so a nested call from there returns false
        // instead of hiding twice.
        isPopupOpen = view.LoginPopup.IsVisible = false;
        Common.OnRuntimePanelHidden();
        Common.SetEnabled(false);
        Qr.SetEnabled(false);
        return true;
    }

    private void OnLoginButtonClicked(object? sender, RoutedEventArgs e)
    {
        if (isPopupOpen || AccountManager.IsHttpLoginSucceed)
            return;

        isPopupOpen = view.LoginPopup.IsVisible = true;
        Common.SetEnabled(true);
        Qr.SetEnabled(true);
        // Comes after enabling, just as TryHidePopup notifies before disabling: Common is enabled
        // during both calls.
        Common.OnRuntimePanelShown();
    }

    private void OnCloseClicked(object? sender, RoutedEventArgs e) => TryHidePopup();
}
