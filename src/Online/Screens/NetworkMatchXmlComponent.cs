using System.Globalization;
using Avalonia;
using Avalonia.Interactivity;
using Vantrel.Core;
using Vantrel.Core.GameMode;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

/// <summary>The bar shown while the player waits for a match: waiting time, number of players, and a button to cancel.</summary>
public sealed class NetworkMatchXmlComponent : NetworkPanelXmlComponent, IQuarterTickable
{
    private bool _isMatching;
    private float _waitsSince;
    private int _shownMatchingSecond = -1;

    public override void AddListeners()
    {
        base.AddListeners();
        view.CloseMatchButton.Click += OnCloseClicked;
        Listen<NetworkMatchInQueueEvent>(HandleMatchInQueue);
        Listen<NetworkMatchCancelQueueEvent>(_ => Leave());
        Listen<NetworkMatchLobbyInfoEvent>(HandleMatchLobbyInfo);
        Listen<NetworkLoggedInEvent>(HandleLoggedIn);
        Listen(ExitEvent.Instance, OnExit);
    }

    public void QuarterTick(float interval)
    {
        if (!_isMatching)
            return;

        if (!LobbyKcpClientManager.Instance.IsConnected)
        {
            HandleQueueLost();
            return;
        }

        PositionPanel();
        int second = (int)(GameTime.RealNow - _waitsSince);
        if (second == _shownMatchingSecond)
            return;

        _shownMatchingSecond = second;
        view.MatchTimeLabel.Text = $"{second / 60:00}:{second % 60:00}";
    }

    private void HandleMatchInQueue(NetworkMatchInQueueEvent answer)
    {
        (_isMatching, _waitsSince, _shownMatchingSecond) = (true, GameTime.RealNow, -1);
        PositionPanel();
    }

    /// <summary>Places the bar so that it covers nothing that the player may read or click while waiting.</summary>
    private void PositionPanel()
    {
        view.MatchBar.IsVisible = !UDocUIManager.Instance.IsUnderSheet(RootUI.Canvas);
        view.MatchBar.Margin = FindPlace(UDocUIManager.Instance);
    }

    private static Thickness FindPlace(UDocUIManager screens)
    {
        // Place the bar in the title row of the sheet.
        if (screens.IsSheetOpen)
            return new Thickness(0, 22, 0, 0);

        // Place the bar below the compass, and below the button that ends a test drive.
        if (screens.IsUIShown(UDocUIEnum.GAME_MODE_PANEL))
            return new Thickness(0, 180, 0, 0);

        // Place the bar beside the terrain tools.
        if (screens.IsUIShown(UDocUIEnum.MAP_WORKSHOP_UI))
            return new Thickness(0, 72, 380, 0);

        // Place the bar below the mesh tools, or else above the catalogue of parts. In the garage, it takes the place of the button that started
        // the search.
        bool isModelling = GameModeManager.Instance.GetGameMode() is VehicleDIYGameMode workshop && workshop.CurEditType.Get() != EEditType.Object;
        return new Thickness(0, isModelling ? 132 : 72, 0, 0);
    }

    private void HandleMatchLobbyInfo(NetworkMatchLobbyInfoEvent info)
    {
        int[] waiting = [info.Rank13Player, info.Rank46Player, info.Rank79Player, info.Rank1012Player, info.Rank1316Player, info.Rank1720Player];
        Avalonia.Controls.TextBlock[] labels = [view.Rank13Label, view.Rank46Label, view.Rank79Label, view.Rank1012Label, view.Rank1316Label, view.Rank1720Label];
        for (int i = 0; i < labels.Length; i++)
            labels[i].Text = waiting[i].ToString(CultureInfo.InvariantCulture);
        view.MatchTotalLabel.Text = waiting.Sum().ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>
    /// Ends the wait after a new login: the player is no longer in the queue, even if the loss of the connection was too short to be noticed.
    /// </summary>
    private void HandleLoggedIn(NetworkLoggedInEvent login)
    {
        if (_isMatching)
            HandleQueueLost();
    }

    private void OnCloseClicked(object? sender, RoutedEventArgs e) => CloseMatch();

    private void OnExit(ExitContext press)
    {
        if (view.MatchBar.IsVisible && press.TryUse())
            CloseMatch();
    }

    private void CloseMatch()
    {
        SendLobbyMessageHelper.CmdCancelMatch();
        Leave();
    }

    private void HandleQueueLost()
    {
        Leave();
        GameDialog.ShowToast(LocalizationManager.Get("MatchQueueLost"), 4000);
    }

    private void Leave()
    {
        _isMatching = false;
        view.MatchBar.IsVisible = false;
    }
}
