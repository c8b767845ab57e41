/*
 * Shows a draggable button while the lobby is connected and the player's setting allows it, and
 * toggles the social panel by that button or by a shortcut. QuarterTick sets the button's
 * visibility, and Update accepts the shortcut only while the button is visible. Opening the panel
 * frees the mouse and disables input with this object as the key, and closing it withdraws both,
 * so the two steps must stay paired. Events that need the screen, and deactivation, close the
 * panel if it is open.
 */
using Avalonia;
using Avalonia.Controls;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

/// <summary>The button at the screen's edge that opens chat, friends and clan, also during a battle.</summary>
public sealed class NetworkOverlapXmlComponent : NetworkPanelXmlComponent, IUpdatable, IQuarterTickable
{
    private SocialPanelCtrl? _socialPanelCtrl;
    private bool _isSocialVisible;
    /// <summary>
    /// Created in PreActivate, which has to run before AddListeners passes its methods on.
    /// </summary>
    private UIDragHelper _drag = null!;

    private static bool IsShowGameOverlap =>
        LobbyKcpClientManager.IsValid && LobbyKcpClientManager.Instance.IsConnected && CommonDataManager.Instance.GetMiscSetting().enableGameOverlap == EToggleOption.opened;

    public override void PreActivate()
    {
        base.PreActivate();
        Control button = view.OverlapButton;
        _drag = new UIDragHelper(button, button, (Control)button.Parent!, UIDragHelper.DragAxis.VerticalOnly)
        {
            OnDragged = (_, top) => button.Margin = new Thickness(0, top, 0, 0),
            OnDragEnded = wasDragged =>
            {
                // A press that moved the button counts as a drag and must not toggle the panel
                // too.
                if (!wasDragged)
                    ToggleGameOverlap();
            }
        };
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_drag.Register, _drag.Unregister);

        // Hide the panel when the player enters a battle, for example because his match begins while he chats.
        Listen<NetworkRoomJoinedEvent>(_ => HideIfVisible());

        // The panel would cover the question for the room's password, and the rules that the player has to agree to first.
        Listen<NetworkRoomPasswordEvent>(_ => HideIfVisible());
        Listen<NetworkRequireEulaEvent>(_ => HideIfVisible());
    }

    public void QuarterTick(float interval) => view.OverlapButton.IsVisible = IsShowGameOverlap;

    public void Update(float dt)
    {
        // Visibility stands in for the connection and the setting here, so the shortcut follows
        // changes to them from the next QuarterTick on.
        if (view.OverlapButton.IsVisible && InputActionManager.Instance.menuControl.GlobalChat.ShowGlobalChat.WasPerformedThisFrame)
            ToggleGameOverlap();
    }

    public void ToggleGameOverlap()
    {
        if (_isSocialVisible)
            HideSocialPanel();
        else
            ShowSocialPanel();
    }

    public void ShowSocialPanel()
    {
        _isSocialVisible = true;
        MouseLockManager.Instance.AddUnLock(this);
        InputActionManager.Instance.AddDisable(this);
        UDocUIManager.Instance.ShowGameComponentUI<SocialPanelCtrl>(UDocUIEnum.SOCIAL_PANEL, panel =>
        {
            _socialPanelCtrl = panel;
            panel.OnCloseClicked = HideSocialPanel;
            panel.AddChild<NetworkSocialChatXmlComponent>();
            panel.AddChild<SocialFriendsComponent>();
            panel.AddChild<SocialClanComponent>();
            panel.AddChild<SocialAccountComponent>();
            panel.AddChild<SocialCommunityComponent>();
            panel.AddChild<SocialEventsComponent>();
        });
    }

    public void HideSocialPanel()
    {
        _isSocialVisible = false;
        _socialPanelCtrl = null;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.SOCIAL_PANEL);
        // The manager may be gone already, for example while the game shuts down; then there is
        // nothing to withdraw.
        if (MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
        if (InputActionManager.IsValid)
            InputActionManager.Instance.RemoveDisable(this);
    }

    private void HideIfVisible()
    {
        if (_isSocialVisible)
            HideSocialPanel();
    }

    public override void OnDeactivate()
    {
        // Closes the panel first, since otherwise the mouse would stay free and input disabled on
        // behalf of a component that is no longer active.
        HideIfVisible();
        base.OnDeactivate();
    }
}
