using YamlDotNet.Serialization;

namespace Vantrel.Core;

/// <summary>Rules that players may change in a file, for their own battles.</summary>
public sealed class Conf
{
    /// <summary>Title and instructions for the player, which are written into the file.</summary>
    public string title = "局内配置文件，用于自定义部分核心参数。";
    public string description = "使用方法：将此文件的后缀 .default 删除，则此配置文件将会生效。";

    /// <summary>Stored under the misspelt key "verion", which existing files of players have.</summary>
    [YamlMember(Alias = "verion"), YamlComment("配置文件版本号")]
    public int versionCode = 1;

    [YamlMember(Alias = "penetrateRule"), YamlComment("击穿规则")]
    public PenetrateRule pRule = new();

    [YamlMember(Alias = "moduleRule"), YamlComment("模块伤害规则")]
    public ModuleDamageRule mdRule = new();

    [YamlComment("撞击伤害系数")]
    public float ramDamageCoff = 1;

    /// <summary>How the penetration of a shell varies.</summary>
    public sealed class PenetrateRule
    {
        /// <summary>Loss of penetration per metre of flight, for shells that lose any.</summary>
        [YamlComment("飞行 1M 穿深衰减比例")]
        public float distanceDeclineRatio = 0.05f;

        /// <summary>Bounds of the random factor for penetration and damage.</summary>
        [YamlComment("随机上限比例")]
        public float maxRandomRatio = 1.05f;

        [YamlComment("随机下限比例")]
        public float minRandomRatio = 0.95f;
    }

    /// <summary>Damage of a shell to modules, by the shell strength of the battle.</summary>
    public sealed class ModuleDamageRule
    {
        [YamlComment("低后效能量比例")]
        public float shellStrengthLowRatio = 0.25f;

        [YamlComment("标准后效能量比例")]
        public float shellStrengthStandardRatio = 2;

        [YamlComment("强后效能量比例")]
        public float shellStrengthHighRatio = 4;
    }
}
