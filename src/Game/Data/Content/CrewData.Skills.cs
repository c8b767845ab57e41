using System.Globalization;
using System.Text;

namespace Vantrel.Core;

// Buffs, friendship and model of a crew member under the player's settings. Buffs work offline only.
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
    /// Index of the active skill of a level: the selected one, or the last unlocked one if the player's friendship is too low for it.
    /// -1 for none.
    /// </summary>
    public int GetPickedSkill(int level)
    {
        FriendShipUnlockSkill[] skills = upgradableSkillContents[level].skills;
        float friendship = GetFriendShip();
        int choice = Math.Min(Math.Max(0, AchievementManager.Instance.GetCommanderSkillIndex(guid, level)), skills.Length - 1);
        return choice >= 0 && friendship >= skills[choice].friendshipRequirement ? choice : Array.FindLastIndex(skills, skill => friendship >= skill.friendshipRequirement);
    }

    /// <summary>The active skills of all levels. The list is reused: the next call changes it.</summary>
    public List<CrewSkillBuffRef> GetPickedSkillRefs()
    {
        if (!IsBuffEnabled())
            return NoSkills;

        _picked.Clear();
        for (int level = 0; level < upgradableSkillContents.Length; level++)
        {
            if (GetPickedSkill(level) is >= 0 and int skill)
                _picked.Add(upgradableSkillContents[level].skills[skill].crewSkillRef);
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

    /// <summary>The crew member's effects on a vehicle, one per line.</summary>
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
