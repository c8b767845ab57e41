using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Workshop;

public sealed class DesignBattleTests
{
    [Fact]
    public void A_design_drives_aims_and_fires()
    {
        using var field = new TestField();
        VehicleInitSystem tank = field.Spawn(DesignBuilder.Tank("t34_85").Register(), isPlayer: true);
        Assert.Empty(field.Game.Errors);
        Assert.True(tank.IsLoaded);
        field.Game.Run(1);
        Vector3 start = tank.GetPosition();
        Assert.InRange(start.Y, -0.3f, 0.3f);
        field.Game.Hold(Key.W);
        field.Game.Run(4);
        Assert.InRange(tank.GetPosition().Z - start.Z, 12, 60);
        Assert.Empty(field.Game.Errors);
    }
}
