/*
 * Shows a form in which the player types a room number, and sends the request to join that room.
 * The text lives in a static field, which the form's text callback updates and Join parses, so it
 * reappears when the form is opened again.
 */
using System.Globalization;

namespace Frontend.Runtime.Impl.GameImpl.UI;

/// <summary>The form for joining a room by its number.</summary>
public static class NetworkSettingRoomUtil
{
    private static string _roomUid = "";

    public static void ShowSetting() => UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, static form =>
    {
        form.SetTitle("Room");
        form.SetConfirmVisible(false);
        form.OnExitClicked = CloseSetting;
        form.ClearOptions();
        form.AddSection("Room");
        form.AddTextField("RoomUid", _roomUid, static text => _roomUid = text);
        form.AddText("RoomUidUsage");
        form.AddButton("JoinRoom", "Join", Join);
    });

    public static void CloseSetting() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);

    /// <summary>
    /// Only digits count as a number: empty text, "-1" or 4294967296, which exceeds uint, brings
    /// the toast and leaves the form open.
    /// </summary>
    private static void Join()
    {
        // Accept "#12" as on screens, and full-width "＃１２" as on some keyboards.
        if (!uint.TryParse(Diacritics.ToHalfWidth(_roomUid).Trim().TrimStart('#'), NumberStyles.None, CultureInfo.InvariantCulture, out uint room))
        {
            GameDialog.ShowToast(LocalizationManager.Get("RoomUidUsage"));
            return;
        }

        // No password is sent; NetworkRoomXmlComponent asks for one when a
        // NetworkRoomPasswordEvent arrives.
        LobbyService.SendLoggedIn(() => SendLobbyMessageHelper.CmdJoinRoom(room, ""));
        CloseSetting();
    }
}
