/*
 * Carries chat both ways during an online battle. Server messages enter through SetChat, which
 * picks the display by type; lines for the chat window leave through ShowChat as a
 * BattleChatReceiveEvent. The player's own lines and tactic actions arrive as client events and
 * only go to the server: the handlers here do not display them.
 */
using Network.Battle;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

// Chat messages during a battle.
public abstract partial class AbstractNetBattleGameMode
{
    /// <summary>Maximum distance, in metres, at which a text above a vehicle is also shown in the player's chat.</summary>
    private const float BubbleHearingRange = 20;

    public virtual void SendAllTextMessage(string text) => SendBattleMessageHelper.CmdChat(EChatReceiver.EChatReceiverAll, EChatType.EChatTypeText, text);

    public virtual void SendTeammateTextMessage(string text) =>
        SendBattleMessageHelper.CmdChat(EChatReceiver.EChatReceiverTeamMates, EChatType.EChatTypeText, text);

    public void SetChat(EChatType chatType, string text, Vector3 targetPosition, ETacticAction tacticAction, uint playerId)
    {
        // Kill information is tested before the automatic observer's exit, so an observing client
        // still gets it but no other chat. A tactic action from an unknown player is dropped.
        if (chatType == EChatType.EChatTypeKillInfo)
            InformationUtil.SendInformation(LocalizationManager.Get("KillInfo"), text);
        else if (GameDataManager.isAutoOB)
            return;
        else if (chatType == EChatType.EChatTypeText)
            ShowChat(text);
        else if (chatType == EChatType.EChatTypePopText)
            ShowPopText(text, targetPosition);
        else if (chatType == EChatType.EChatTypeTacticAction && PlayerEntityManager.TryGetPlayerEntity(playerId, out ClientBattlePlayerEntity? sender))
            ShowTacticAction(sender, (EClientTacticAction)tacticAction);
    }

    private static void ShowChat(string text, bool isTacticAction = false) =>
        VtrEventManager.DispatchEvent(new BattleChatReceiveEvent { Message = text, IsTacticAction = isTacticAction });

    private static void ShowTacticAction(ClientBattlePlayerEntity sender, EClientTacticAction action)
    {
        // Without a controlled vehicle only the chat line appears.
        sender.GetControlledVehicle()?.SetTacticAction(action);
        ShowChat(LocalizationManager.Label(sender.GetNickName(), LocalizationManager.Get(action.ToString())), isTacticAction: true);
    }

    private void ShowPopText(string text, Vector3 position)
    {
        VtrEventManager.DispatchEvent(new BattlePopTextEvent { Message = text, WorldPosition = position });
        // The check for a living player comes first because GetPlayerPosition returns zero without
        // one, and the distance would be measured from the map's origin. At exactly 20 m the text
        // stays out of the chat.
        if (IsMainPlayerLoaded() && Vector3.Distance(GetPlayerPosition(), position) < BubbleHearingRange)
            ShowChat(text);
    }

    private void OnVehicleAbandoned(NetDestroyVehicleEvent wish)
    {
        // The event is only the trigger: the index sent is that of the player's own vehicle, and
        // without one nothing is sent.
        if (MainPlayer?.Vehicle is { } own)
            SendBattleMessageHelper.CmdPlayerAbandonVehicle((uint)own.GetIndex());
    }

    private static void OnTacticActionClicked(ClientTacticActionClickEvent click) => SendBattleMessageHelper.CmdChat(
        EChatReceiver.EChatReceiverTeamMates, EChatType.EChatTypeTacticAction, "", tacticAction: (ETacticAction)click.ClientTacticAction);

    private void OnChatSent(BattleChatSendEvent line)
    {
        // Guests get a notice for either kind of line, and nothing is sent.
        if (BattleService.IsGuest)
            GameDialog.ShowToast(LocalizationManager.Get("GuestChat"), 4000);
        else if (line.IsTeamOnly)
            SendTeammateTextMessage(line.Message);
        else
            SendAllTextMessage(line.Message);
    }
}
