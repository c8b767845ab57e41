using System.Globalization;
using System.Text;

namespace Vantrel.Core;

// What a crew member brings to a vehicle. Only offline, and only if the player wants it.
public sealed partial class CrewData
{
    private static readonly List<CrewSkillBuffRef> NoSkills = [];

    private readonly List<CrewSkillBuffRef> _picked = [];
    private LoadedBundleInfo? _bundleInfo;

    public void SetLoadedBundleInfo(LoadedBundleInfo info) => _bundleInfo = info;

    public LoadedBundleInfo? GetLoadedBundleInfo() => _bundleInfo;

    public bool IsBuffEnabled() => GameDataManager.OfflineMode.Get() && Setting.commanderCrewBuff == EToggleOption.opened;

    public SerializableBuffCasterRef[] GetBuffRefs() => IsBuffEnabled() ? buffRefs : [];

    public UpgradableSkillContent[] GetUpgradableSkillContents() => IsBuffEnabled() ? upgradableSkillContents : [];

    /// <summary>
    /// The skill of each level: the one the player has picked, or, if he is not yet friend enough for it, the last one that he
    /// is. The list is the same at each call.
    /// </summary>
    public List<CrewSkillBuffRef> GetPickedSkillRefs()
    {
        if (!IsBuffEnabled())
            return NoSkills;

        _picked.Clear();
        float friendship = GetFriendShip();
        for (int level = 0; level < upgradableSkillContents.Length; level++)
        {
            FriendShipUnlockSkill[] skills = upgradableSkillContents[level].skills;
            if (skills.Length == 0)
                continue;

            int choice = Math.Clamp(AchievementManager.Instance.GetCommanderSkillIndex(guid, level), 0, skills.Length - 1);
            FriendShipUnlockSkill? skill = friendship >= skills[choice].friendshipRequirement
                ? skills[choice]
                : skills.LastOrDefault(other => friendship >= other.friendshipRequirement);
            if (skill is not null)
                _picked.Add(skill.crewSkillRef);
        }

        return _picked;
    }

    public float GetFriendShip() =>
        Setting.commanderFriendship == EToggleOption.closed ? maxFriendship : AchievementManager.Instance.GetCommanderFriendship(guid);

    public bool TryGetVrmCharacterGuid(out string characterGuid)
    {
        characterGuid = Setting.display3DCommander == EToggleOption.opened ? vrmCharacterGuid : "";
        return characterGuid.Length > 0;
    }

    /// <summary>What the crew member does for a vehicle, a line for each effect.</summary>
    public string GetBuffText()
    {
        var text = new StringBuilder();
        foreach (SerializableBuffCasterRef reference in GetBuffRefs())
        {
            if (!reference.TryGetStatic(out SerializableBuffCaster? buff))
                continue;

            text.Append(buff.GetBuffDisplayName());
            if (buff is not CrewSkillBuff)
                text.Append(CultureInfo.InvariantCulture, $" <color=#96FF79>{buff.buffValue * 100:+0.##;-0.##;0}%</color>");
            text.Append('\n');
        }

        foreach (CrewSkillBuffRef reference in GetPickedSkillRefs())
        {
            if (reference.TryGetStatic(out CrewSkillBuff? skill))
                text.Append(skill.GetBuffDisplayName()).Append('\n');
        }

        return text.ToString();
    }

    private static MiscSetting Setting => CommonDataManager.Instance.GetMiscSetting();
}
