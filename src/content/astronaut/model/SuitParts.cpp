#include "content/astronaut/model/SuitParts.h"
#include "content/kit/Shapes.h"
#include "engine/graphics/MeshTools.h"
#include "engine/tasks/Parallel.h"

void Paint(MeshData& shape, Field colour, Field dark) {
    shape.uvs.resize(shape.positions.size());
    ParallelFor(shape.positions.size(), [&](size_t i) { shape.uvs[i] = {colour(shape.positions[i]), dark(shape.positions[i])}; }, 256);
}

void AddMirrored(MeshData& shape) {
    MeshData right = shape;
    Append(shape, right, Mirrored());
    shape.parts.clear();
    for (size_t i = right.shapes.size(); i < shape.shapes.size(); i++) shape.shapes[i].name.back() = 'L';
}
