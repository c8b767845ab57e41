/*
 * Tests the OpenGL device on the shared offscreen context, and at the end a device without a
 * graphics card. Every OpenGL test takes the context through OffscreenGl and gives it back at the
 * end of its using scope, where messages from the driver also fail the test. The tests cover the
 * choice of driver, uploads within a budget, the release of textures and the memory handed out for
 * a frame.
 */
using System.Runtime.CompilerServices;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class GraphicsDeviceTests
{
    /// <summary>A run on a second driver proves nothing if the system has quietly fallen back to the first.</summary>
    [Fact]
    public void The_driver_that_the_environment_asks_for_is_the_one_that_draws()
    {
        using OffscreenGl gl = OffscreenGl.Take();
        Assert.Contains(Environment.GetEnvironmentVariable("GALLIUM_DRIVER") ?? "", gl.Device.Limits.Renderer);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_driver_that_loses_shapes_is_not_trusted_with_several_at_once(bool losesShapes)
    {
        using OffscreenGl gl = OffscreenGl.Take(losesShapes: losesShapes);
        // The imitated driver draws just the first of several commands, and the device must have
        // found that out by the time it is constructed.
        Assert.Equal(!losesShapes, gl.Device.UseMultiDraw);
    }

    [Fact]
    public void Textures_sharpen_within_the_budget_and_drop_their_pixels()
    {
        using OffscreenGl gl = OffscreenGl.Take();
        // The two levels take 8 and 2 MiB, at 4 bytes a pixel.
        var info = new TextureInfo(2048, 1024, PixelFormat.Rgba8) { MipCount = 2, Filter = TextureFilter.Mipmaps };
        using var texture = new Texture(info, [new byte[info.BytesOf(0)], new byte[info.BytesOf(1)]]) { Name = "hull" };
        gl.Device.Uploads.Budget = new UploadBudget(1000, 100 << 10);
        gl.Device.Uploads.Add(texture);

        // No frame may upload more than 3 of the 10 MiB: even a long one gets at most 30 times the budget.
        int frames = 0;
        for (; frames < 200 && gl.Device.Uploads.PendingCount > 0; frames++)
        {
            gl.Device.BeginFrame(isStepped: false);
            // The texture must be usable from the first frame, while most of its pixels still
            // wait.
            Assert.True(texture.DeviceData!.IsReady);
            gl.Device.EndFrame();
        }

        // At 100 KiB a frame, 10 MiB take about 103 frames. Reaching 200 would mean that the loop
        // gave up with uploads pending.
        Assert.InRange(frames, 3, 199);
        Assert.Empty(texture.Levels);
    }

    [Fact]
    public void The_memory_of_forgotten_textures_comes_back()
    {
        using OffscreenGl gl = OffscreenGl.Take();
        Forget(gl.Device);
        Assert.Equal(20, gl.Device.Collect());

        // Kept out of line so that no local of the test still refers to a texture when the device
        // collects.
        [MethodImpl(MethodImplOptions.NoInlining)]
        static void Forget(GraphicsDevice device)
        {
            for (int i = 0; i < 20; i++)
                device.Uploads.Add(new Texture(new TextureInfo(64, 64, PixelFormat.Rgba8)) { FromBundle = true });
        }
    }

    [Fact]
    public void Frame_memory_grows_and_keeps_what_was_written()
    {
        using OffscreenGl gl = OffscreenGl.Take();
        gl.Device.Allocate<int>(1000, out BufferRange first);
        // About 21 million ints are 80 MiB, which must not fit the first buffer. The earlier range
        // keeps its old buffer, and later ones follow the large range in the new one.
        gl.Device.Allocate<int>(20 << 20, out BufferRange large);
        gl.Device.Allocate<int>(1000, out BufferRange next);

        Assert.NotSame(first.Buffer, large.Buffer);
        Assert.Same(large.Buffer, next.Buffer);
        Assert.True(next.Offset >= large.Offset + large.Bytes);
    }

    [Fact]
    public void Without_a_graphics_card_things_keep_their_sizes()
    {
        using var device = new NullDevice();
        using var target = new RenderTexture(320, 200);
        var texture = new Texture(new TextureInfo(4, 4, PixelFormat.R8), [new byte[16]]);
        device.Uploads.Add(texture);
        device.Uploads.Add(target);
        device.BeginFrame(isStepped: true);

        Assert.Equal(new Int2(320, 200), target.Size);
        Assert.Equal(320, target.Depth!.Width);
        // Unlike the OpenGL device above, this one must leave the pixels in memory after the
        // upload.
        Assert.Single(texture.Levels);
    }
}
