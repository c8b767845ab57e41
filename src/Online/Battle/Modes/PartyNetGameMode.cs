using Network.Battle;
using Network.Lobby;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>A social mode: chat messages are shown above the vehicles, and the room can disable weapons.</summary>
public sealed class PartyNetGameMode(PartyGameBattleSetting setting) : AbstractPickNetGameMode
{
    /// <summary>In metres above the vehicle.</summary>
    private const float BubbleHeight = 2;

    public override bool IsPhotoModeAllowed => true;

    public override string GetModeName() => "PartyGame";

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(VehicleEntityManager.OnVehicleEntityAdded, OnVehicleEntityAdded);
    }

    public override void SendAllTextMessage(string text) => Say(EChatReceiver.EChatReceiverAll, text);
    public override void SendTeammateTextMessage(string text) => Say(EChatReceiver.EChatReceiverTeamMates, text);

    private void Say(EChatReceiver receiver, string text)
    {
        if (IsMainPlayerLoaded())
            SendBattleMessageHelper.CmdChat(receiver, EChatType.EChatTypePopText, text, GetPlayerPosition() + new Vector3(0, BubbleHeight, 0));
    }

    private void OnVehicleEntityAdded(AbstractClientBattleVehicleEntity entity)
    {
        if (!setting.CanFire)
            entity.Vehicle?.OnVehicleLoaded.AddListener(() => ClearBubble(entity.Vehicle));
    }

    private static void ClearBubble(BaseInitSystem? vehicle)
    {
        var silence = new PartyGameDisableFire();
        vehicle?.VehicleBuffContainer?.AddBuff(silence);
        if (vehicle is { IsActingForPlayer: true })
            InformationUtil.SendCenterInformation(silence.GetBuffDisplayName());
    }
}
