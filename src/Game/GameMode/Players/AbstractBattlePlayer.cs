namespace Vantrel.Core;

/// <summary>Somebody who takes part in a battle, over all the units that they have in it.</summary>
public abstract class AbstractBattlePlayer : IRecyable
{
    public int Uid { get; set; }
    public string NickName { get; set; } = "";
    public ClientAvatarInfo AvatarInfo { get; set; } = new();

    /// <summary>Of the present life, or the last one.</summary>
    public VehicleInfo? VehicleInfo { get; set; }
    public BaseInitSystem? Vehicle { get; set; }

    public abstract bool IsLocalPlayer();
    public abstract TeamManager.Team GetTeam();

    public virtual void OnRecycled()
    {
        Uid = 0;
        NickName = "";
        AvatarInfo = new ClientAvatarInfo();
        VehicleInfo = null;
        Vehicle = null;
    }
}
