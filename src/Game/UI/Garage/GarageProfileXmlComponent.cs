/*
 * Keeps the name and portrait on the profile button up to date by reading both again from
 * CommonDataManager after a profile change, a change of session or the closing of the settings.
 */
namespace Vantrel.Core;

/// <summary>Shows the player's profile card, and opens the profile.</summary>
public sealed class GarageProfileXmlComponent : GarageXmlComponent
{
    public override void OnActivate()
    {
        view.ProfileButton.IsVisible = !GameDataManager.isSupervisedVersion;
        UDocUIUtil.OnClick(view.ProfileButton, static () => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.AVATAR_PANEL));
        RefreshProfile();
    }

    public override void BindL10n() => view.NickNameLabel.Text = CommonDataManager.Instance.GetNickName();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<GarageProfileChangedEvent>(_ => RefreshProfile());
        Listen(AccountManager.Instance.SessionRevision, (_, _) => RefreshProfile());

        // The settings decide whether commanders are visible.
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, RefreshProfile);
    }

    private void RefreshProfile()
    {
        // The nickname is written by BindL10n, so a refresh and a change of language share one
        // path.
        BindL10n();
        ClientAvatarInfo card = CommonDataManager.Instance.GetAvatarInfo();
        view.Avatar.ShowPortrait(card.avatar, card.avatarSkinIndex);
    }
}
