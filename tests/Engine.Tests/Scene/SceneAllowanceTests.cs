/*
 * Checks what SceneBudget counts and how long it counts. The static Scene calls act on the host
 * held here, and the tests reach the budget the same way, without handing it to the code under
 * test. One test gives each way of adding something its own budget and compares the sum spent; the
 * other lets an async builder overrun its budget while code outside it goes on creating objects
 * over several frames.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class SceneAllowanceTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());

    public void Dispose() => _host.Dispose();

    /// <summary>Tries different ways to add something to the scene, and compares its cost in the budget.</summary>
    [Fact]
    public void Whatever_comes_into_the_scene_is_counted_however_it_comes()
    {
        var mesh = new Mesh([], new int[1500]);
        SceneObject outside = Scene.Create("outside"), template = _host.CreateTemplate("template");
        Scene.Create("below", template.Transform).Add<MeshRenderer>(renderer => renderer.Mesh = mesh);
        // The rows share one scene, so outside keeps the components of earlier rows. A copy of the
        // template costs 13: two objects at 1 each and 11 for the renderer with its mesh. Work on
        // a template costs 0, but a copy made below one and then moved under outside costs the
        // full 13.
        foreach ((long pieces, Action make) in (ReadOnlySpan<(long, Action)>)
            [
                (1, () => Scene.Create("object")),
                (13, () => Scene.Instantiate(template)),
                (11, () => outside.Add<MeshRenderer>(renderer => renderer.Mesh = mesh)),
                (11, () => outside.Add<MeshRenderer>().Mesh = mesh),
                (20, () => outside.Add<MeshCollider>(collider => collider.Mesh = mesh)),
                (3000, () => outside.Add<RigidBody>()),
                (0, () => _host.CreateTemplate("another").Add<RigidBody>()),
                (13, () => Scene.Instantiate(template, _host.CreateTemplate("third").Transform).Transform.SetParent(outside.Transform))
            ])
        {
            // The expected cost is also the limit, so a dearer action would overrun it and a
            // cheaper one fails the comparison. Disposal at the end of each pass lets the next row
            // start from nothing.
            using var budget = new SceneBudget(pieces);
            make();
            Assert.Equal(pieces, budget.Spent);
        }
    }

    [Fact]
    public void It_goes_on_over_frames_and_ends_for_everybody_with_whoever_opened_it()
    {
        var made = new List<SceneObject>();
        Task behind = Task.CompletedTask;
        Task building = Build();
        // Build is already waiting for a frame here with its budget open. This object must not be
        // charged to it, or Build would get only two of its three.
        Scene.Create("of somebody else");
        for (int i = 0; i < 20; i++)
            _host.StepFrame(0.02f);
        Assert.IsType<BudgetExceededException>(building.Exception!.InnerException);
        Assert.True(behind.IsCompletedSuccessfully);
        Assert.Equal(3 + 10, made.Count);

        async Task Build()
        {
            using var budget = new SceneBudget(3);
            try
            {
                while (true)
                    made.Add(await MakeLater());
            }
            finally
            {
                // Starts while the budget is open but waits for a frame before creating anything.
                // By then Build has left its using block, so all ten objects come through despite
                // the limit of 3.
                behind = MakeMany();
            }
        }

        async Task<SceneObject> MakeLater()
        {
            await Frame.Next();
            return Scene.Create("later");
        }

        async Task MakeMany()
        {
            for (int i = 0; i < 10; i++)
                made.Add(await MakeLater());
        }
    }
}
