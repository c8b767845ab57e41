namespace Vantrel.Core;

/// <summary>Gives a vehicle the skill of a member of its crew.</summary>
[StoredName("Vantrel.Core.CrewSkillBuff")]
public sealed class CrewSkillBuff : SerializableBuffCaster
{
    /// <summary>In place of the skill's own name.</summary>
    public LocalizedName title = new();
    public LocalizedName description = new();
    public AbstractSkillConfig? crewSkill;
}

public sealed class CrewSkillBuffRef : SafeRef<CrewSkillBuff>;
