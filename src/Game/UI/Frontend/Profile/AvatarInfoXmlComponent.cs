/*
 * Fills the player's card from the profile record, and stores the motto whenever its field
 * changes.
 */
namespace Vantrel.Core;

/// <summary>The player's card, as other players see it.</summary>
public sealed class AvatarInfoXmlComponent : AvatarXmlComponent
{
    public override void OnActivate() => view.MottoField.Changed += CommonDataManager.Instance.SetAvatarMotto;

    protected override void Refresh()
    {
        view.NickNameLabel.Text = CommonDataManager.Instance.GetNickName();
        // Set quietly, so that showing the stored motto does not store it again.
        view.MottoField.SetQuietly(Record.motto);

        // If no flag has this GUID, the card shows no flag picture and an empty name.
        FlagManager.Instance.TryGetFlagFromGuid(Record.nationFlag, out Flag? flag);
        view.CurrentFlag.Sprite = UiSprite.Of(flag?.GetIconFromYear(0));
        view.FlagNameLabel.Text = flag is null ? "" : NameOf(flag);

        view.AchievementTitleLabel.IsVisible = AvatarTitleManager.Instance.TryGetTitle(Record.avatarTitle, out AvatarTitle? title);
        view.AchievementTitleLabel.Text = title?.title.GetDisplayName();
        view.CurrentAvatar.ShowPortrait(Record.avatar, Record.avatarSkinIndex);
    }
}
