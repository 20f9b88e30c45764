import type { ChoosePictures } from './pictureLibrary.types';

export const choosePictures: ChoosePictures = (limit) =>
    new Promise((resolve) => {
        const input = Object.assign(document.createElement('input'), {
            type: 'file',
            accept: 'image/*',
            multiple: limit > 1,
        });
        input.onchange = () =>
            resolve([...(input.files ?? [])].map((file) => ({ uri: URL.createObjectURL(file), fileName: file.name })));
        input.oncancel = () => resolve([]);
        input.click();
    });
