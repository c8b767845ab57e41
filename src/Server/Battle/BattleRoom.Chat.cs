using Network.Battle;

namespace Vantrel.Server;

internal sealed partial class BattleRoom
{
    /// <summary>
    /// The last tactical message, "Attack F". The protocol has no name for it, but the games use its number.
    /// </summary>
    private const ETacticAction LastCall = (ETacticAction)15;

    private void Chat(HumanPlayer from, CmdChat said)
    {
        if (!_chatLimiter.TryConsume(from.UserKey))
            return;

        var line = new RspBroadcastChat { ChatType = said.ChatType, PlayerId = from.Id };
        bool isForTeam = said.ChatReceiver != EChatReceiver.EChatReceiverAll;
        switch (said.ChatType)
        {
            // Accept free text only from players with an account: nobody could hold a guest responsible for it.
            case EChatType.EChatTypeText or EChatType.EChatTypePopText when from.Role != UserRole.Guest:
                string text = _censor.CensorWord(MessageBounds.ClampName(said.Text, MessageBounds.CHAT_TEXT));
                if (text.Length == 0 || said.ChatType == EChatType.EChatTypePopText && said.TargetPosition is null)
                    return;
                line.Text = $"{from.NickName}: {text}";
                line.TargetPosition = said.TargetPosition;
                break;
            case EChatType.EChatTypeTacticAction when said.TacticAction is > 0 and <= LastCall:
                line.TacticAction = said.TacticAction;
                isForTeam = true;
                break;
            default:
                return;
        }

        var packed = new PackedMessage(line);
        foreach (HumanPlayer player in _players)
        {
            if (!isForTeam || player.Team == from.Team)
                player.Link.Send(packed);
        }

        _recorder?.Write(Now, packed);
    }
}
