namespace Vantrel.Core;

/// <summary>What a skill is like. The skill itself is made from it.</summary>
public abstract class AbstractSkillConfig
{
    public string customSkillIconGuid = "";
    public int version;
}
