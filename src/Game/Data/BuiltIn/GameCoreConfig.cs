namespace Vantrel.Core;

/// <summary>The built-in tables of the game, without the content of packages.</summary>
[StoredName("GameCoreConfig")]
public sealed class GameCoreConfig : ToolBarScriptableObject
{
    /// <summary>The identifier that marks vehicles of the game itself.</summary>
    public string builtInIdentifier = Guid.NewGuid().ToString();
    public BuiltInSoundConfig builtInSoundConfig = new();
    public BuiltInSndxCompatibleConfig builtInSndxCompatibleConfig = new();
    public BuiltInUserSightDataConfig builtInUserSightDataConfig = new();
    public BuiltInBuffConfig builtInBuffConfig = new();
    public BuiltInCamouflageConfig builtInCamouflageConfig = new();
    public BuiltInDamageStickConfig builtInDamageStickConfig = new();
    public BuiltInMaskTextureConfig builtInMaskTextureConfig = new();
    public BuiltInCrewVoiceConfig builtInCrewVoiceConfig = new();
    public BuiltInTechTreeConfig builtInTechTreeConfig = new();
    public BuiltInIconConfig builtInIconConfig = new();
    public BuiltInBulletVFX builtInBulletVfxConfig = new();
    public BuiltInWarheadSlope builtInWarheadSlope = new();
    public BuiltInGunMarkConfig builtInGunMarkConfig = new();
    public AvatarTitle[] avatarTitles = [];
    public Flag[] flags = [];
}

/// <summary>The tables that differ between editions of the game.</summary>
[StoredName("GameVariantConfig")]
public sealed class GameVariantConfig : ToolBarScriptableObject
{
    public BuiltInMapInfoConfig builtInMapInfoConfig = new();
}
