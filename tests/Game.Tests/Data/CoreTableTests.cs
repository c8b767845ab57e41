/*
 * Goes through the tables of GameCoreConfig in a started game and asks for an entry for each value
 * they have to cover. Most checks run over the values of an enum or the fields of a class, so a
 * newly added value fails here until its table has an entry. The tech tree comes last because its
 * vehicles can be looked up only after the asset system is initialized.
 */
using System.Reflection;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Data;

/// <summary>Checks that the game's own tables are complete, since they are the fallback for players and packages.</summary>
public sealed class CoreTableTests
{
    [Fact]
    public void The_games_own_tables_have_an_answer_for_everything()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        GameCoreConfig core = GameRoot.GlobalCoreConfig;

        // Flags are looked up by the enum name in lower case, so a new nation has to be named by
        // its code. NONE has no flag.
        Assert.All(Enum.GetValues<NationType>().Where(nation => nation != NationType.NONE),
            nation => Assert.True(FlagManager.Instance.TryGetFlagFromIso(nation.ToString().ToLowerInvariant(), out Flag? flag) && flag.icon is not null));
        // The pattern folds three checks into one: a missing slope, a missing ricochet or a
        // missing normalization each end in null.
        Assert.All(Enum.GetValues<BulletWarHead>(), kind => Assert.NotNull(core.builtInWarheadSlope.GetSlope(kind) is { warheadRicochet: not null } slope ? slope.warheadNormalization : null));
        Assert.All(Enum.GetValues<EBulletVFXType>(), type => Assert.NotNull(core.builtInBulletVfxConfig.GetBulletVFX(type)));
        // Reflection includes icons that are added later, without a change here.
        Assert.All(typeof(BuiltInIconConfig).GetFields(BindingFlags.Instance | BindingFlags.Public), icon => Assert.NotNull(icon.GetValue(core.builtInIconConfig)));
        Assert.All([core.builtInDamageStickConfig.commonDamageSticks, core.builtInDamageStickConfig.notPenetrateSticks, core.builtInDamageStickConfig.ricochetDamageSticks], Assert.NotEmpty);
        // Equal counts show that the manager took over the configured titles without losing one.
        Assert.Equal(core.avatarTitles.Length, AvatarTitleManager.Instance.GetAvatarTitles().Count);
        // A key without a text is shown as itself, so a remaining "Title" in the displayed name
        // points to a missing text.
        Assert.All(core.avatarTitles, title => Assert.DoesNotContain("Title", title.title.GetDisplayName()));
        // A new player must have at least one title to wear.
        Assert.Contains(core.avatarTitles, title => AvatarTitleManager.Instance.IsAvatarTitleUnlocked(title.guid));
        Assert.All([MapData.Season.Spring, MapData.Season.Summer, MapData.Season.Winter, MapData.Season.Universal],
            season => Assert.True(core.builtInCamouflageConfig.camouflageDataList.Count(camouflage => camouflage.season == season) >= 3, $"too few patterns for {season}"));

        game.RunUntil(() => AssetSys.Entry!.IsInitialized, atMostSeconds: 60);
        // A node stores just the guid of its vehicle, so a vehicle that was renamed or removed
        // would leave a dead node in the tree.
        Assert.All(core.builtInTechTreeConfig.techTreeList, tree => Assert.All(tree.techTreeNodes,
            node => Assert.NotNull(VehicleInfoManager.Instance.GetVehicleInfoByGuid(node.vehicleGuid, checkKey: true))));
        Assert.Empty(game.Errors);
    }
}
