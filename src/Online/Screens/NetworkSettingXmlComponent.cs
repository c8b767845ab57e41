/*
 * Forwards a click on the lobby setting button to the utility that shows the room setting, and
 * keeps no state of its own.
 */
using Avalonia.Interactivity;
using Vantrel.Core;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

/// <summary>The button for joining a room by its number.</summary>
public sealed class NetworkSettingXmlComponent : NetworkPanelXmlComponent
{
    public override void AddListeners()
    {
        base.AddListeners();
        view.LobbySettingButton.Click += OnLobbySetting;
    }

    private void OnLobbySetting(object? sender, RoutedEventArgs e) => NetworkSettingRoomUtil.ShowSetting();
}
