using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.Workshop;
using Xunit;

namespace Vantrel.Tests.Lua;

public sealed class HoverHullTests
{
    [Fact]
    public void A_hull_on_air_carries_the_turret_of_a_tank()
    {
        using var field = new TestField();
        field.Game.RunUntil(static () => AssetBundleManager.IsMainLuaEnvLoaded, atMostSeconds: 10);
        VehicleInitSystem design = field.Spawn(DesignBuilder.Tank("moth", "m5a1").Register(), isPlayer: true);
        Assert.True(design.IsLoaded, string.Join("\n", field.Game.Errors));
        Assert.Equal(EGroundControlType.Lua, design.groundType);
        field.Game.Run(2);
        field.Game.Hold(Key.W);
        field.Game.Run(6);
        Assert.InRange(design.GetPosition().Z, 20, 110);
        Assert.InRange(design.GetPosition().Y, -0.7f, 0.5f);
        Assert.Empty(field.Game.Errors);
    }
}
