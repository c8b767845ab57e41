/*
 * Draws a predicted shell arc into a small picture and judges it by counting coloured pixels. Draw
 * predicts, shows and photographs the same flight on each call, so a block added between two calls
 * is the one difference. The count from the free flight is the measure for the blocked one.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.AI;
using Xunit;

namespace Vantrel.Tests.Vehicle.Weapons;

public sealed class ArtilleryPictureTests : IDisposable
{
    private readonly DrawnField _field = new(480, 270);

    public void Dispose() => _field.Dispose();

    [Fact]
    public void The_arc_is_green_up_to_a_house_and_red_behind_it()
    {
        var view = new ArtilleryArcView(_field.Field.Spawn("hummel"));
        var arc = new ArtilleryArc();
        _field.Eye.CullingMask = LayerMask.Of(SceneLayers.DefaultLayer);

        (int green, int red) = Draw("arc-free");
        Assert.True(green > 100 && red == 0, $"{green} green, {red} red");

        // At 40 units a second for 5 seconds the arc spans 200 units, so a block at 100 splits it
        // near the middle.
        BotField.AddBlock(new Vector3(0, 0, 100), new Vector3(20, 80, 4));
        (int before, int behind) = Draw("arc-blocked");
        Assert.InRange(before, 0.35 * green, 0.65 * green);
        Assert.InRange(behind, 0.35 * green, 0.65 * green);

        (int Green, int Red) Draw(string name)
        {
            _field.Game.Run(1);
            arc.Predict(new Vector3(0, 3, 0), new Vector3(0, 24, 40), gravity: 9.8f, drag: 0, seconds: 5);
            view.Show(arc);
            byte[][] pixels = [.. _field.Look(new Vector3(280, 20, 100), new Vector3(0, 20, 100), name).Pixels.Chunk(4)];
            return (pixels.Count(static p => p[1] > p[0] + 50 && p[1] > p[2] + 50), pixels.Count(static p => p[0] > p[1] + 50 && p[0] > p[2] + 50));
        }
    }
}
