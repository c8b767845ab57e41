using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Social panel: chat, friends, clan, account, forum and events. Its owner adds the tabs' content, and closes the panel.</summary>
public sealed class SocialPanelCtrl : UIGameComponent
{
    private SocialPanel_ViewBinding _view = null!;
    private (Button Tab, Control Panel)[] _tabs = [];
    private RuntimeLoginPanelComponent? _login;

    public Action? OnCloseClicked { get; set; }

    public override string GetLoadPath() => "socialpanel_ui.udoc";
    public override int GetUIOrder() => 10;
    public override Type GetViewType() => typeof(SocialPanel_ViewBinding);

    public override void OnActivate()
    {
        _view = (SocialPanel_ViewBinding)ViewResource;
        _tabs =
        [
            (_view.ChatTab, _view.ChatPanel), (_view.FriendsTab, _view.FriendsPanel), (_view.ClanTab, _view.ClanPanel),
            (_view.SocialAccountTab, _view.AccountPanel), (_view.CommunityTab, _view.CommunityPanel), (_view.EventsTab, _view.EventsPanel)
        ];
        SetActiveTab(0);

        // Without accounts there is only the chat.
        foreach ((Button tab, _) in _tabs[1..])
            tab.IsVisible = AccountManager.IsConfigured;
        if (AccountManager.IsConfigured && !GameDataManager.isSupervisedVersion)
            _login = AddChild<RuntimeLoginPanelComponent>();
        else
            _view.FriendsLoginButton.IsVisible = _view.ClanLoginButton.IsVisible = _view.AccountLoginButton.IsVisible = false;
    }

    public override void AddListeners()
    {
        foreach ((Button tab, _) in _tabs)
            tab.Click += OnTabClicked;
        _view.CloseButton.Click += OnCloseButtonClicked;
        _view.Backdrop.Tapped += OnCloseButtonClicked;
    }

    /// <summary>Shows a tab. Need not load anything, as all tabs were loaded when the panel opened.</summary>
    public void SetActiveTab(int index)
    {
        for (int i = 0; i < _tabs.Length; i++)
        {
            _tabs[i].Tab.Classes.Set("g-selected", i == index);
            _tabs[i].Panel.IsVisible = i == index;
        }
    }

    public void RequestClose() => OnCloseClicked?.Invoke();

    private void OnTabClicked(object? sender, RoutedEventArgs e) => SetActiveTab(Array.FindIndex(_tabs, tab => tab.Tab == sender));

    private void OnCloseButtonClicked(object? sender, RoutedEventArgs e) => RequestClose();
}

/// <summary>Base of the tabs.</summary>
public abstract class SocialPanelXmlComponent : UIChildComponent<SocialPanelCtrl, SocialPanel_ViewBinding>
{
    public override void AddListeners()
    {
        base.AddListeners();
        Listen(AccountManager.Instance.SessionRevision, HandleSessionRevisionChanged);
    }

    /// <summary>Called after each login and logout while the panel is open.</summary>
    protected virtual void OnSessionChanged()
    {
    }

    private void HandleSessionRevisionChanged(int before, int now)
    {
        if (ctrl.IsShown)
            OnSessionChanged();
    }
}
