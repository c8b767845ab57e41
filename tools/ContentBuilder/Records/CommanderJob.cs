using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>The source file of a commander. Its name is also that of the portrait.</summary>
public sealed class CommanderFile
{
    public required string Name { get; init; }
    public required int Age { get; init; }

    /// <summary>Prefix of the keys of two texts, which end in "Short" and "Story".</summary>
    public required string Texts { get; init; }

    /// <summary>A file in <c>people</c>, and one in <c>voices</c>. Both may be left out.</summary>
    public string Model { get; init; } = "";
    public string Voice { get; init; } = "";

    /// <summary>Changes as fractions, by the names of the values that they change: "ReloadTime": -0.05.</summary>
    public Dictionary<string, float> Bonuses { get; init; } = [];

    /// <summary>At each level the player picks one skill. The number of a skill is the friendship that it needs, up to 100.</summary>
    public List<Dictionary<string, int>> Levels { get; init; } = [];
    public List<Look> Looks { get; init; } = [];

    /// <param name="Name">The key of a text.</param>
    public sealed record Look(string Name, string Portrait, int Friendship);
}

/// <summary>Makes the record of a commander.</summary>
public sealed class CommanderJob(string file) : ContentJob
{
    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"commanders/{_id}";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        CommanderFile commander = SourceFile.Read<CommanderFile>(file);
        output.Write($"BuiltInRes/core/{_id}.crew", RecordBundle.Pack(new CrewData
        {
            Name = _id,
            guid = _id,
            category = "Commanders",
            crewName = new LocalizedName(commander.Name),
            age = commander.Age,
            vrmCharacterGuid = commander.Model,
            specialCrewVoiceGuid = commander.Voice.Length > 0 ? $"voice-{commander.Voice}" : "",
            shortCrewDescription = TextKey.Of($"{commander.Texts}Short"),
            crewDescription = TextKey.Of($"{commander.Texts}Story"),
            avatarTex = Portrait(_id),
            inGameAvatarTex = Portrait(_id),
            skinContents = commander.Looks.ConvertAll(look => new SkinContent
            {
                skinName = TextKey.Of(look.Name),
                friendshipRequirement = look.Friendship,
                avatarTex = Portrait(look.Portrait),
                inGameAvatarTex = Portrait(look.Portrait)
            }),
            buffRefs = [.. commander.Bonuses.Select(bonus => VehicleSkills.Bonus(bonus.Key, bonus.Value))],
            upgradableSkillContents = [.. commander.Levels.Select(level => new UpgradableSkillContent
            {
                skills = [.. level.Select(skill => new FriendShipUnlockSkill { friendshipRequirement = skill.Value, crewSkillRef = VehicleSkills.NamedForCrew(skill.Key) })]
            })]
        }));
    }

    private static AssetProp Portrait(string name) => new() { assetGUID = name };
}
