using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Models come from strangers, also inside of shared designs. What cannot be read says why, in words that help.</summary>
public sealed class ForeignModelTests
{
    private const string Triangle = """
        {"asset":{"version":"2.0"},"scene":0,"scenes":[{"nodes":[0]}],"nodes":[{"mesh":0}],"meshes":[{"primitives":[{"attributes":{"POSITION":0}}]}],
        "accessors":[{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3","min":[0,0,0],"max":[1,1,0]}],
        "bufferViews":[{"buffer":0,"byteLength":36}],"buffers":[{"byteLength":36}]}
        """;

    [Theory]
    [InlineData("\"asset\"", "\"extensionsRequired\":[\"KHR_draco_mesh_compression\"],\"extensionsUsed\":[\"KHR_draco_mesh_compression\"],\"asset\"", "KHR_draco_mesh_compression")]
    [InlineData("\"bufferView\":0,\"componentType\":5126,\"count\":3", "\"componentType\":5126,\"count\":2000000000", "corners")]
    [InlineData("]}],\n\"accessors\":[{\"bufferView\":0,\"componentType\":5126,\"count\":3", ",{\"attributes\":{\"POSITION\":0}}]}],\n\"accessors\":[{\"componentType\":5126,\"count\":3000000", "corners")]
    [InlineData("\"count\":3", "\"count\":300", "")]
    [InlineData("\"buffers\":[{", "\"buffers\":[{\"uri\":\"../../../etc/passwd\",", "")]
    [InlineData("\"buffers\":[{", "\"buffers\":[{\"uri\":\"http://127.0.0.1:9/a.bin\",", "")]
    public void A_strange_file_is_refused_with_its_reason(string part, string strange, string reason)
    {
        Assert.Single(ForeignModelReader.Read(TestGlb.Join(Triangle, Corners())).Meshes);
        BadDataException problem = Assert.Throws<BadDataException>(() => ForeignModelReader.Read(TestGlb.Join(Triangle.Replace(part, strange), Corners())));
        Assert.Contains(reason, problem.Message);
    }

    [Fact]
    public void Neither_half_a_file_nor_another_kind_is_a_model()
    {
        byte[] whole = TestGlb.Join(Triangle, Corners());
        foreach (byte[] file in (byte[][])[whole[..^20], whole[..30], [], "solid cube"u8.ToArray(), new byte[1 << 12]])
            Assert.Throws<BadDataException>(() => ForeignModelReader.Read(file));
    }

    private static byte[] Corners() => [.. new float[] { 0, 0, 0, 1, 0, 0, 0, 1, 0 }.SelectMany(BitConverter.GetBytes)];
}
