/*
 * Fills in the killer's part of the killcam overlay from the weapon and bullet UID that the
 * overlay hands over. SetKillInfo writes the texts and icons at once, then starts two pieces of
 * work of its own: RefreshAvatar, whose portrait arrives after an await, and the vehicle
 * thumbnail, which goes through the binder. OnDeactivate disposes what the binder holds.
 */
using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>The player's killer, with vehicle and shell. Hidden if the shell is unknown, as after a fire.</summary>
public sealed class DeathReplayKillInfoXmlComponent : DeathReplayXmlComponent
{
    private readonly VehicleThumbnailBinder _thumbBinder = new();

    public void SetKillInfo(IBaseFireSystem? fireOwner, long bulletUid)
    {
        // Of the UID's parts, the last is needed here: it serves as the index of the shell in the
        // fire owner's list.
        BulletUIDUtil.DecodeUID(bulletUid, out _, out _, out _, out long kind);
        // Returns before it writes to the view, so KillerInfo is made visible together with its
        // data or left as it was.
        if (fireOwner?.baseInitSystem is not { VehicleInfo: { } vehicle } killer || fireOwner.GetBulletAtIndex((int)kind) is not { } shell)
            return;

        view.KillerInfo.IsVisible = true;
        view.NickNameLabel.Text = killer.PlayerName;
        view.VehicleNameLabel.Text = vehicle.GetDisplayName();
        view.RankLabel.Text = $"{LocalizationManager.Get("Rank")} {vehicle.GetDisplayRank()}";
        view.AmmunitionIconImage.Sprite = UiSprite.Of(shell.GetBulletIcon());
        view.AmmunitionNameLabel.Text = shell.GetBulletName();
        view.AmmunitionTypeLabel.Text = shell.GetWarheadLocalizedName();
        view.FlagImage.Sprite =
            UiSprite.Of(FlagManager.Instance.GetBattleIcon(killer.PlayerAvatarInfo.nationFlag, vehicle, isBot: killer.OwnerBattlePlayer is OfflineBotBattlePlayer));
        view.FlagImage.IsVisible = view.FlagImage.Sprite is not null;
        RefreshAvatar(killer.PlayerAvatarInfo).Forget("The killer's portrait");
        _thumbBinder.Load(view.VehicleThumbnailImage, vehicle, order: int.MaxValue);
    }

    public override void OnDeactivate()
    {
        _thumbBinder.DisposeAll();
        base.OnDeactivate();
    }

    private async Task RefreshAvatar(ClientAvatarInfo avatar)
    {
        view.MottoLabel.Text = avatar.motto;
        view.MottoLabel.IsVisible = avatar.motto.Length > 0;
        view.AvatarTitleLabel.IsVisible = AvatarTitleManager.Instance.TryGetTitle(avatar.avatarTitle, out AvatarTitle? title);
        // Without a title, title is null here, and the label was hidden by the line before.
        view.AvatarTitleLabel.Text = title?.title.GetDisplayName();
        if (!CrewManager.Instance.TryGetCrew(avatar.avatar, out CrewData? crew))
            return;

        Texture? portrait = await CrewManager.Instance.AsyncLoadBasicAvatar(crew, avatar.avatarSkinIndex);
        // The overlay may have closed during the await, so the view is touched again only while
        // this component is alive.
        if (IsAlive)
            view.AvatarImage.Sprite = UiSprite.Of(portrait);
    }
}
