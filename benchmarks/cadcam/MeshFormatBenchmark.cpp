/*
 * Times writing and reading one binary mesh record through a stream in memory, so no disk is
 * involved. The mesh has the size of a real one, but its points and triangles hold only what
 * resize gives them.
 */
#include "cadcam/serialize/geometry/kxBIHelper.h"
#include "cadcam/serialize/geometry/kxBOHelper.h"
#include "misc/streams/kxMemoryIOStream.h"

#include <benchmark/benchmark.h>

using namespace cadcam;

namespace
{

using MeshPointer = misc::kxAutoPointer<kxTMesh<float>>;

/// With half as many points, as a closed surface has them.
MeshPointer MakeMillionTriangles()
{
    const MeshPointer mesh(new kxTMesh<float>(measures::Units::METRIC));
    mesh->ChangePoints().resize(500000);
    mesh->ChangeTriangles().resize(1000000);
    return mesh;
}

void WriteMeshRecord(benchmark::State& state)
{
    const MeshPointer mesh = MakeMillionTriangles();
    misc::kxMemoryIOStream stream;
    for (auto _ : state)
    {
        // Rewinding makes each pass overwrite the last record; otherwise the stream would grow
        // with the iterations.
        stream.SetPosition(0);
        kxBOHelper(stream, false).WriteMesh(mesh);
    }
}
BENCHMARK(WriteMeshRecord)->Unit(benchmark::kMillisecond);

void ReadMeshRecord(benchmark::State& state)
{
    misc::kxMemoryIOStream stream;
    kxBOHelper(stream, false).WriteMesh(MakeMillionTriangles());
    for (auto _ : state)
    {
        // Writing left the position behind the record, and so does each read.
        stream.SetPosition(0);
        MeshPointer mesh;
        kxBIHelper(stream, newestBinaryVersion, false, true, true).ReadMesh(mesh);
    }
}
BENCHMARK(ReadMeshRecord)->Unit(benchmark::kMillisecond);

} // namespace
